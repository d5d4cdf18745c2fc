import { Dimensions } from 'react-native'

const NARROW_BELOW = 375

/** The font size of the chat's buttons, input and notices, which narrow phones need smaller. */
export const chatPageGeneralFontSize = () => (Dimensions.get('window').width < NARROW_BELOW ? 18 : 20)
