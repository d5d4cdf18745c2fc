import { facility } from '../core/facility'
import {
  type Closing,
  changeSplash,
  type SplashLook,
  splash,
  TRANSITION_MS,
  whenSplashIsGone,
} from './splashState'

export { SplashOverlay } from './SplashOverlay'

function changeWhileShown(change: Partial<SplashLook>) {
  const { look } = splash()
  if (look.phase === 'shown') changeSplash({ ...look, ...change })
}

// Timers end the transitions, because a page in the background runs no animation.
const close = (phase: Closing) => (callback: () => void) => {
  const current = splash()
  if (current.look.phase === 'shown') {
    changeWhileShown({ phase })
    setTimeout(() => changeSplash({ phase: 'gone' }, current), TRANSITION_MS[phase])
  }
  void whenSplashIsGone().then(callback)
}

/** Each callback runs once. A closing that is asked for while another runs waits for the same end. */
export const TolvaneFeedSplashScreenModule = facility('TolvaneFeedSplashScreenModule', {
  animateFirstPhase: () => changeWhileShown({ hasRadar: true }),
  animateSecondPhase: (mapUrl: string) => changeWhileShown({ mapUrl }),
  animateThirdPhase: close('zoomOut'),
  animateDismiss: close('fadeOut'),
  showWithAnimation(callback: () => void) {
    const current = splash()
    changeSplash({ phase: 'fadeIn' })
    setTimeout(() => {
      changeSplash({ phase: 'shown' }, current)
      callback()
    }, TRANSITION_MS.fadeIn)
  },
})
