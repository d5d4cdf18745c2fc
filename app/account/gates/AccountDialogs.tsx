import { useLayoutEffect } from 'react'
import { eventBus } from '../../store/eventBus'
import { LoginDialog } from '../signIn/LoginDialog'
import { LOGIN_DIALOG_REQUESTED, NAME_DIALOG_REQUESTED } from './authGate'
import { NameDialog } from './NameDialog'

/** Shows the dialogs that the login gate asks for. It draws nothing, and runs their code only then. */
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
