import { ActivityIndicator, type ActivityIndicatorProps } from 'react-native'
import { deviceInfo } from '../../../device/phone/platform'
import { translate } from '../../i18n/translate'
import { color } from '../theme'

interface Props extends Omit<ActivityIndicatorProps, 'size' | 'color'> {
  colorOverride?: string
}

export function LoadingIndicator({ colorOverride, ...spinnerProps }: Props) {
  const onIOS = deviceInfo.isIOS
  return (
    <ActivityIndicator
      aria-label={translate('interface.loading')}
      {...spinnerProps}
      size={onIOS ? 'small' : 'large'}
      color={colorOverride ?? (onIOS ? undefined : color.brand)}
    />
  )
}
