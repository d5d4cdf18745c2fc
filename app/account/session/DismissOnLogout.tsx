import { useEffect } from 'react'
import { useSelector } from 'react-redux'
import { isLoggedIn } from '../../store/currentUser'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'

/** Put into a dialog about the account, it closes that dialog when the session ends, for whatever reason. */
export function DismissOnLogout() {
  const loggedIn = useSelector(isLoggedIn)
  useEffect(() => {
    if (!loggedIn) void TolvaneDialog.dismiss()
  }, [loggedIn])
  return null
}
