import { useContext, useEffect, useEffectEvent } from 'react'
import { addBackButtonHandler, removeBackButtonHandler } from '../../data/appLevel/appAction'
import { ScreenActiveContext } from '../../navigation/screenProps'
import { store } from '../../store/currentStore'

/**
 * While this is mounted and its screen in front, the phone's and the browser's back button do nothing but call
 * `onPress`. A page that slides away holds nobody.
 */
export function BackButtonBlock({ onPress, isWayBack }: { onPress?(): void; isWayBack?: boolean }) {
  const isInFront = useContext(ScreenActiveContext)
  const consume = useEffectEvent(() => {
    onPress?.()
    return true
  })
  useEffect(() => {
    if (!isInFront) return
    const handler = Object.assign(() => consume(), { isWayBack })
    store.dispatch(addBackButtonHandler(handler))
    return () => void store.dispatch(removeBackButtonHandler(handler))
  }, [isInFront, isWayBack])
  return null
}
