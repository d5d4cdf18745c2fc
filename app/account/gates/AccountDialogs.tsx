import { useLayoutEffect } from 'react'
import { eventBus } from '../../store/eventBus'
import { LoginDialog } from '../signIn/LoginDialog'
import { LOGIN_DIALOG_REQUESTED, NAME_DIALOG_REQUESTED } from './authGate'
import { NameDialog } from './NameDialog'

/** Shows the login dialog and the name dialog when the login gate asks for them on the event bus. */
export function AccountDialogs() {
  useLayoutEffect(
    () => eventBus.addListener(LOGIN_DIALOG_REQUESTED, (...request) => LoginDialog.show(...request)).remove,
    [],
  )
  useLayoutEffect(
    () => eventBus.addListener(NAME_DIALOG_REQUESTED, (...request) => NameDialog.show(...request)).remove,
    [],
  )
  return null
}
