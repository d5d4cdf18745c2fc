import { Dimensions } from 'react-native'
import { ROOMY_WIDTH } from './theme'

/** The font size of the chat's buttons, input and notices, which narrow phones need smaller. */
export const chatPageGeneralFontSize = () => (Dimensions.get('window').width < ROOMY_WIDTH ? 18 : 20)
