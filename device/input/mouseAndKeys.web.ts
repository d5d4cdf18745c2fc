import { dragSideways } from './dragSideways.web'
import type * as Declared from './mouseAndKeys'

/** Only the focus moves: a tab may ask for a login or open a form, so it takes Enter to select one. */
function moveAlongTabs(event: KeyboardEvent) {
  const { target, key } = event
  if (!(target instanceof HTMLElement) || event.altKey || event.metaKey) return
  const row = target.closest('[role=tablist]')
  const tabs = [...(row?.querySelectorAll<HTMLElement>('[role=tab]:not([aria-disabled=true])') ?? [])]
  const index = tabs.indexOf(target)
  const next = { ArrowLeft: index - 1, ArrowRight: index + 1, Home: 0, End: -1 }[key]
  if (index < 0 || next === undefined) return
  event.preventDefault()
  tabs.at(next % tabs.length)?.focus()
}

export const supportMouseAndKeys: typeof Declared.supportMouseAndKeys = () => {
  addEventListener('pointerdown', dragSideways, true)
  addEventListener('keydown', moveAlongTabs, true)
}
