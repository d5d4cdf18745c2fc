import type * as Declared from './heading'

/** The heading of the latest screen. */
let latest: HTMLElement | undefined

export const nameWindow: typeof Declared.nameWindow = (name) => {
  document.title = name
}

/** The heading may stand behind the screen's first controls, so Tab goes on from where the screen begins. */
function beginAtTop({ key, shiftKey, currentTarget }: KeyboardEvent) {
  if (key !== 'Tab' || shiftKey || !(currentTarget instanceof Element)) return
  const screen = currentTarget.closest('main')
  if (!screen) return
  screen.tabIndex = -1
  screen.focus({ preventScroll: true })
  screen.removeAttribute('tabindex')
}

export const focusLatestHeading: typeof Declared.focusLatestHeading = () => {
  const { activeElement } = document
  if (!activeElement || activeElement === document.body || activeElement.closest('[inert]'))
    latest?.focus({ preventScroll: true })
}

export const focusHeading: typeof Declared.focusHeading = (heading) => {
  if (!(heading instanceof HTMLElement)) return
  heading.tabIndex = -1
  heading.style.outline = 'none'
  heading.onkeydown = beginAtTop
  latest = heading
  focusLatestHeading()
}
