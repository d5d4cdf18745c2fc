import { type RefObject, useEffect } from 'react'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { eventBus } from '../../store/eventBus'
import { ACTION_SPLASH_SCREEN_DISMISS } from '../../store/eventNames'

interface Props {
  input: RefObject<{ focus(): void } | null>
  /** For a page that is opened at the start: the keyboard must not rise over the splash screen. */
  waitsForSplash?: boolean
}

/** Puts the focus into a field once its page has slid into place. */
export function InitialFocus({ input, waitsForSplash }: Props) {
  useEffect(() => {
    const focus = () => input.current?.focus()
    return waitsForSplash
      ? eventBus.addListener(ACTION_SPLASH_SCREEN_DISMISS, focus).remove
      : runAfterInteractions(focus).cancel
  }, [input, waitsForSplash])
  return null
}
