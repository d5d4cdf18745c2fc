import { StyleSheet, View } from 'react-native'
import type { Segment } from '../../../device/media/camera'
import { translate } from '../../i18n/translate'
import { color } from '../../ui/theme'

export const LEAST_CLIP_SECONDS = 2
export const MOST_CLIP_SECONDS = 15

export const totalSeconds = (segments: readonly Segment[]) =>
  segments.reduce((sum, { duration }) => sum + duration, 0)

/** The room that is left is too short for another press. */
export const isFull = (segments: readonly Segment[]) => totalSeconds(segments) > MOST_CLIP_SECONDS - 0.5

export const shareOfBar = (seconds: number) => `${(seconds / MOST_CLIP_SECONDS) * 100}%` as const

/** The kept segments in white, the one being recorded in red, and a mark where a clip is long enough. */
export function SegmentBar({
  segments,
  recordingSeconds,
}: {
  segments: readonly Segment[]
  recordingSeconds: number
}) {
  return (
    <View
      role="progressbar"
      aria-label={translate('page.camera.label.recorded')}
      aria-valuemax={MOST_CLIP_SECONDS}
      aria-valuenow={Math.round((totalSeconds(segments) + recordingSeconds) * 10) / 10}
      style={styles.bar}
    >
      {segments.map(({ url, duration }) => (
        <View key={url} testID="segment" style={[styles.segment, { width: shareOfBar(duration) }]} />
      ))}
      <View style={[styles.recording, { width: shareOfBar(recordingSeconds) }]} />
      <View style={styles.mark} />
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    height: 12,
    flexDirection: 'row',
    overflow: 'hidden',
    backgroundColor: '#2C2C2E',
  },
  segment: { backgroundColor: color.surface, borderRightWidth: 2, borderColor: '#2C2C2E' },
  recording: { backgroundColor: color.brand },
  mark: {
    position: 'absolute',
    left: shareOfBar(LEAST_CLIP_SECONDS),
    width: 1,
    height: '100%',
    backgroundColor: color.surface,
  },
})
