/*
 * Picks the animated or the still figure by whether motion is allowed, and draws it through
 * `AppStateAwareImage`, which blanks it on iOS while the app is inactive.
 */
import { StyleSheet } from 'react-native'
import { useMayMove } from '../../../device/screen/motion'
import walking from '../../img/generated/gif_walker_small.gif'
import still from '../../img/generated/walker_standing.png'
import { AppStateAwareImage } from './AppStateAwareImage'

/** The small walking figure beside a distance. */
export const Walker = () => (
  <AppStateAwareImage aria-hidden source={useMayMove() ? walking : still} style={styles.walker} />
)

const styles = StyleSheet.create({ walker: { width: 8, height: 16 } })
