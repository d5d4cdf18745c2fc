import type * as Declared from './mouseAndKeys'

/** The phone's own views support both. */
export const supportMouseAndKeys: typeof Declared.supportMouseAndKeys = () => {}

export const focusOnComputer: typeof Declared.focusOnComputer = () => {}

export const focusFirstControl: typeof Declared.focusFirstControl = () => {}

export const isSendKey: typeof Declared.isSendKey = () => false
