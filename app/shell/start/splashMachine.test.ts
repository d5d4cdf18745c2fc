import { expect, test } from 'vitest'
import { INITIAL_SPLASH_STATE, nextSplashState, type SplashEvent, type SplashStage } from './splashMachine'

// biome-ignore format: one case a line
test.each<[string, SplashEvent[], SplashStage]>([
  ['plays radar, map and closing', ['play', 'answered', 'freshPosition', 'mapSettled', 'timeUp'], 'zoomOut'],
  ['takes no old position at first', ['play', 'oldPosition'], 'radar'],
  ['takes an old position after the wait', ['play', 'timeUp', 'oldPosition'], 'loadingMap'],
  ['stays while a question is open', ['play', 'freshPosition', 'mapSettled', 'timeUp'], 'played'],
  ['closes when that is answered', ['play', 'freshPosition', 'mapSettled', 'timeUp', 'answered'], 'zoomOut'],
  ['gives a late answer time to bring a position', ['play', 'timeUp', 'timeUp', 'answered'], 'lastRadar'],
  ['closes without any position', ['play', 'answered', 'timeUp', 'timeUp'], 'zoomOut'],
  ['closes without a map that takes too long', ['play', 'answered', 'freshPosition', 'timeUp'], 'zoomOut'],
  ['keeps a request to close that came before the radar', ['dismiss', 'play'], 'fadeOut'],
  ['gives way to a link, whatever is still asked', ['play', 'freshPosition', 'dismiss'], 'fadeOut'],
  ['is not brought back by later links or positions', ['dismiss', 'animationEnded', 'dismiss', 'freshPosition'], 'gone'],
  ['plays again when asked to', ['dismiss', 'animationEnded', 'showAgain', 'animationEnded', 'play'], 'radar'],
  ['keeps a request to close that came while it returned', ['dismiss', 'animationEnded', 'showAgain', 'dismiss', 'animationEnded'], 'fadeOut'],
])('the splash %s', (_, events, stage) => {
  expect(events.reduce(nextSplashState, INITIAL_SPLASH_STATE).stage).toBe(stage)
})
