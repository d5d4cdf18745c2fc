import { Component } from 'react'
import { StyleSheet } from 'react-native'
import { sendMessageToSupport } from '../data/functions/chatFunctions'
import { MFText } from '../i18n/MFText'
import { translate } from '../i18n/translate'
import type { ScreenProps } from '../navigation/screenProps'
import { toastAction } from '../store/alerts/toastAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { forgetText, textKey } from '../store/storage/keptTexts'
import { Button } from '../ui/buttons/Button'
import { CommentInput } from '../ui/dialogs/CommentDialog'
import { FormPage } from '../ui/forms/FormPage'
import { typography } from '../ui/theme'
import { whileBusy } from '../ui/whileBusy'

const connector = connectTo(null, {
  toastAction,
  actions: { forgetText, sendMessageToSupport },
})

const KEPT_AS = textKey('improvement')

type Props = ConnectedProps<typeof connector> & ScreenProps<'TellUsHowToImprovePage'>

class TellUsHowToImprove extends Component<Props> {
  override state = { isBusy: false }

  /** The template alone is nothing to send, so this stays empty until the field is edited. */
  private typed = ''

  private onChangeText = (text: string) => {
    this.typed = text
  }

  private onDone = () => {
    const { actions, isInFront, navigationAction, toastAction } = this.props
    if (!this.typed) return toastAction.show({ mfKey: 'page.tell_us_how_to_improve.label.please_fill_in' })
    return whileBusy(this, 'isBusy', async () => {
      await actions.sendMessageToSupport(this.typed)
      actions.forgetText(KEPT_AS)
      if (isInFront()) navigationAction.pop()
      toastAction.show({ mfKey: 'page.tell_us_how_to_improve.label.thanks_for_your_suggestion' })
    })
  }

  override render() {
    return (
      <FormPage
        mfKeyTitle="page.tell_us_how_to_improve.title"
        isBlocked={this.state.isBusy}
        footer={<Button mfKey="verb.done" onPress={this.onDone} />}
      >
        <MFText mfKey="page.tell_us_how_to_improve.label.intro" style={typography.body} />
        <CommentInput
          aria-label={translate('page.tell_us_how_to_improve.title')}
          mfKeyPlaceholder="page.tell_us_how_to_improve.label.placeholder"
          defaultValue={translate('page.tell_us_how_to_improve.label.default_value')}
          keptAs={KEPT_AS}
          style={styles.input}
          onChangeText={this.onChangeText}
        />
      </FormPage>
    )
  }
}

export const TellUsHowToImprovePage = connector(TellUsHowToImprove)

const styles = StyleSheet.create({ input: { height: 288 } })
