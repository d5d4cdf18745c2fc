import { useEffect } from 'react'
import { addBackButtonHandler, removeBackButtonHandler } from '../../data/appLevel/appAction'
import { store } from '../../store/currentStore'

/** While this is mounted, the phone's and the browser's back button do nothing. */
export function BackButtonBlock() {
  useEffect(() => {
    const consume = () => true
    store.dispatch(addBackButtonHandler(consume))
    return () => void store.dispatch(removeBackButtonHandler(consume))
  }, [])
  return null
}
