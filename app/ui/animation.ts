import { type Animated, Platform } from 'react-native'

/** The value for `useNativeDriver`: browsers have no animation thread to hand over to. */
export const NATIVE_DRIVER = Platform.OS !== 'web'

/** Repeats an animation until stopped, making it anew for each cycle so that it can follow the layout. */
export function loopAnimation(createAnimation: () => Animated.CompositeAnimation) {
  let cycle: Animated.CompositeAnimation | undefined

  function start() {
    const current = createAnimation()
    cycle = current
    current.start(({ finished }) => {
      if (finished && cycle === current) start()
    })
  }

  function stop() {
    const current = cycle
    cycle = undefined
    current?.stop()
  }

  return { start, stop }
}
