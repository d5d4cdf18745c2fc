import type * as Declared from './systemSplash'

export const hideSystemSplash: typeof Declared.hideSystemSplash = () =>
  document.getElementById('splash')?.remove()
