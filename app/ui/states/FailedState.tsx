import { View } from 'react-native'
import failedPicture from '../../img/generated/img_state_failed.png'
import { Button } from '../buttons/Button'
import { EmptyState, type EmptyStateProps } from './EmptyState'

interface Props extends Omit<EmptyStateProps, 'children'> {
  onRetry: () => void
}

/** What a list or page shows when it could not be loaded. */
export function FailedState({ onRetry, ...stateProps }: Props) {
  return (
    <View role="alert" style={{ flexGrow: 1 }}>
      <EmptyState
        picture={failedPicture}
        mfKeyTitle="interface.failed.title"
        mfKeyText="interface.failed.text"
        {...stateProps}
      >
        <Button kind="secondary" mfKey="interface.try_again" onPress={onRetry} />
      </EmptyState>
    </View>
  )
}
