export type SplashStage =
  /** The mark alone, until the first screen is chosen. */
  | 'still'
  /** Waits for a fresh position. */
  | 'radar'
  /** Waits for any position, without a time limit: the person may be reading a question. */
  | 'lateRadar'
  /** Gives a position one last chance, now that the questions are answered. */
  | 'lastRadar'
  | 'loadingMap'
  | 'map'
  /** All has been shown; only the questions may still be open. */
  | 'played'
  | 'zoomOut'
  | 'fadeOut'
  | 'gone'
  | 'returning'
  /** Something else is to be shown, but the splash can only leave once it has come back completely. */
  | 'returningInVain'

export type SplashEvent =
  | 'play'
  | 'freshPosition'
  | 'oldPosition'
  | 'mapSettled'
  | 'timeUp'
  /** The questions of the launch, about location and notifications, are settled. */
  | 'answered'
  /** There is something to show at once, such as the target of a link. */
  | 'dismiss'
  | 'showAgain'
  | 'animationEnded'

export interface SplashState {
  stage: SplashStage
  isAnswered: boolean
}

export const INITIAL_SPLASH_STATE: SplashState = { stage: 'still', isAnswered: false }

/** How long after its beginning a stage gets `timeUp`. */
export const STAGE_MS: Partial<Record<SplashStage, number>> = {
  radar: 1000,
  lastRadar: 3000,
  loadingMap: 1500,
  map: 2000,
}

const dismiss = 'fadeOut'
const anyPosition = { freshPosition: 'loadingMap', oldPosition: 'loadingMap' } as const

const TRANSITIONS: Record<SplashStage, Partial<Record<SplashEvent, SplashStage>>> = {
  still: { play: 'radar', dismiss },
  radar: { freshPosition: 'loadingMap', timeUp: 'lateRadar', dismiss },
  lateRadar: { ...anyPosition, answered: 'lastRadar', dismiss },
  lastRadar: { ...anyPosition, timeUp: 'played', dismiss },
  loadingMap: { mapSettled: 'map', timeUp: 'played', dismiss },
  map: { timeUp: 'played', dismiss },
  played: { answered: 'zoomOut', dismiss },
  zoomOut: { animationEnded: 'gone' },
  fadeOut: { animationEnded: 'gone' },
  gone: { showAgain: 'returning' },
  returning: { animationEnded: 'still', dismiss: 'returningInVain' },
  returningInVain: { animationEnded: 'fadeOut' },
}

/** An event that a stage does not list changes nothing. Only `answered` is remembered for later stages. */
export function nextSplashState(state: SplashState, event: SplashEvent): SplashState {
  const isAnswered = state.isAnswered || event === 'answered'
  const stage = TRANSITIONS[state.stage][event] ?? state.stage
  return { isAnswered, stage: (isAnswered && TRANSITIONS[stage].answered) || stage }
}
