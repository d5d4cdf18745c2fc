import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { BackButtonBlock } from '../ui/pages/BackButtonBlock'
import { LoadingOverlay } from '../ui/states/LoadingOverlay'

/** Keeps touches and the back button from a whole page while a request runs. */
export const BusyCover = ({ isBusy, children }: { isBusy: boolean; children: ReactNode }) => (
  <View style={styles.fill}>
    {children}
    {isBusy && <LoadingOverlay />}
    {isBusy && <BackButtonBlock />}
  </View>
)

const styles = StyleSheet.create({ fill: { flex: 1 } })
