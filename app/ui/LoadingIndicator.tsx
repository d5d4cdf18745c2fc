import { ActivityIndicator, type ActivityIndicatorProps, Platform } from 'react-native'
import { translate } from '../i18n/translate'
import { color } from './theme'

interface Props extends Omit<ActivityIndicatorProps, 'size' | 'color'> {
  colorOverride?: string
}

export function LoadingIndicator({ colorOverride, ...spinnerProps }: Props) {
  const onIOS = Platform.OS === 'ios'
  return (
    <ActivityIndicator
      aria-label={translate('interface.loading')}
      {...spinnerProps}
      size={onIOS ? 'small' : 'large'}
      color={colorOverride ?? (onIOS ? undefined : color.brand)}
    />
  )
}
