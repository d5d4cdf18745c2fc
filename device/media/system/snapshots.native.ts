import type { snapshots as declared } from './snapshots'

export const snapshots: typeof declared = {
  async capture(view, pixels) {
    const { captureRef } = await import('react-native-view-shot')
    return captureRef(view, { ...pixels, format: 'png', result: 'tmpfile' })
  },
}
