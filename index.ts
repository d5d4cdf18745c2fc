import { registerRootComponent } from 'expo'
import { createElement } from 'react'
import { Text } from 'react-native'
import { loadFonts } from './device/fonts'

loadFonts()
registerRootComponent(() => createElement(Text, null, 'Tolvane'))
