import { StyleSheet } from 'react-native'
import walker from '../../img/generated/gif_walker_small.gif'
import { AppStateAwareImage } from './AppStateAwareImage'

/** The small walking figure beside a distance. */
export const Walker = () => <AppStateAwareImage aria-hidden source={walker} style={styles.walker} />

const styles = StyleSheet.create({ walker: { width: 8, height: 16 } })
