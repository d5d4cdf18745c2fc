// Not for shared code: a name that react-native-web lacks brings the whole of that library into the start.
import { Platform, ToastAndroid } from 'react-native'

export function showSystemToast(text: string): boolean {
  if (Platform.OS !== 'android') return false
  ToastAndroid.show(text, ToastAndroid.SHORT)
  return true
}
