// Shared code must not import `ToastAndroid`: react-native-web lacks it, and would then be loaded whole at the start.
import { Platform, ToastAndroid } from 'react-native'

export function showSystemToast(text: string): boolean {
  if (Platform.OS !== 'android') return false
  ToastAndroid.show(text, ToastAndroid.SHORT)
  return true
}
