import { type ComponentProps, useEffect } from 'react'
import { askBeforeClosing } from '../../../device/screen/closingQuestion'
import { alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import { Page } from './Page'

function ClosingQuestion() {
  useEffect(askBeforeClosing, [])
  return null
}

interface Props extends ComponentProps<typeof Page> {
  /** Something was entered that leaving would lose. */
  isChanged: boolean
  /** What was entered is being sent, and nothing leads away meanwhile. */
  isBusy: boolean
  onLeave(): void
}

/** A page that asks before what was entered is lost, whichever way leads out. */
export function GuardedPage({ isChanged, isBusy, onLeave, ...page }: Props) {
  function leave() {
    if (isBusy) return
    if (!isChanged) return onLeave()
    store.dispatch(
      alertAction.two({
        mfKeyTitle: 'page.mutual_aids.confirmation.discard.title',
        positive: { mfKey: 'verb.confirm', callback: onLeave },
        negative: { mfKey: 'verb.cancel' },
      }),
    )
  }
  return (
    <>
      <Page {...page} onLeave={leave} />
      {isChanged && <ClosingQuestion />}
    </>
  )
}
