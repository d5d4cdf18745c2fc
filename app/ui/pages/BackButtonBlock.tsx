import { useEffect, useEffectEvent } from 'react'
import { addBackButtonHandler, removeBackButtonHandler } from '../../data/appLevel/appAction'
import { store } from '../../store/currentStore'

/** While this is mounted, the phone's and the browser's back button do nothing but call `onPress`. */
export function BackButtonBlock({ onPress, isWayBack }: { onPress?(): void; isWayBack?: boolean }) {
  const consume = useEffectEvent(() => {
    onPress?.()
    return true
  })
  useEffect(() => {
    const handler = Object.assign(() => consume(), { isWayBack })
    store.dispatch(addBackButtonHandler(handler))
    return () => void store.dispatch(removeBackButtonHandler(handler))
  }, [isWayBack])
  return null
}
