import { Component, createRef } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import type { Rating } from '../../../contract/deals/chatRecords'
import { Keyboard } from '../../../device/screen/keyboard'
import { ChoiceCard } from '../../deal/listing/ChoiceCard'
import { translate } from '../../i18n/translate'
import iconHappy from '../../img/generated/ic_deal_happy.png'
import iconUnhappy from '../../img/generated/ic_deal_unhappy.png'
import { NPSSurveyDialog } from '../../prompts/NPSSurveyDialog'
import { type AlertText, alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import { Button } from '../../ui/buttons/Button'
import { CommentInput } from '../../ui/dialogs/CommentDialog'
import { DialogCard, showSheet } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { growingWithType, space } from '../../ui/theme'

type RatingType = Rating['ratingType']

const SHORTEST_COMPLAINT = 50

const CHOICES = [
  ['comment', iconUnhappy],
  ['thumb', iconHappy],
] as const

/** Why a rating can't be sent yet: whoever is unhappy has to explain it. */
export function objectionToRating(type: RatingType, text: string, NAME: string): AlertText | null {
  if (type === 'thumb' || text.length >= SHORTEST_COMPLAINT) return null
  if (text === '') return { mfKeyContent: 'page.product_details.alert.content.comment_required' }
  return {
    mfKeyContent: 'page.product_details.alert.content.invalid_comment',
    mfArgsContent: { NAME, NUM: SHORTEST_COMPLAINT - text.length },
  }
}

interface Props {
  initialType: RatingType
  /** The first name of the person who is rated. */
  name: string
  keptAs: string
  /** Returns whether the rating has arrived. */
  onDone(type: RatingType, text: string): Promise<unknown>
}

/** Asks how the deal went. */
export class RatingPanel extends Component<Props, { type: RatingType }> {
  static show = (props: Props) =>
    showSheet({ onDismissAnimationStart: Keyboard.dismiss, renderDialog: () => <RatingPanel {...props} /> })

  override state = { type: this.props.initialType }

  private readonly input = createRef<TextInput>()
  private text = ''
  private isDone = false

  private onChangeText = (text: string) => {
    this.text = text.trim()
  }

  private onDone = async () => {
    const { type } = this.state
    const objection = objectionToRating(type, this.text, this.props.name)
    if (objection)
      return store.dispatch(alertAction.ok({ ...objection, callback: () => this.input.current?.focus() }))
    if (this.isDone) return
    this.isDone = true
    const [hasArrived] = await Promise.all([this.props.onDone(type, this.text), TolvaneDialog.dismiss()])
    if (hasArrived && type === 'thumb') await NPSSurveyDialog.showIfLastSubmitOver30Days()
  }

  override render() {
    const { name } = this.props
    const { type } = this.state
    return (
      <DialogCard
        kind="sheet"
        mfKeyTitle="view.chat_action.info.state_exchanged.buyer"
        mfArgs={{ OWNER_FIRST_NAME: name }}
        footer={<Button mfKey="verb.done" onPress={this.onDone} />}
        onClose={TolvaneDialog.cancel}
      >
        <View role="radiogroup" style={styles.choices}>
          {CHOICES.map(([choice, icon]) => (
            <ChoiceCard
              key={choice}
              icon={icon}
              mfKey={`page.product_details.rating_type.${choice}`}
              isChosen={choice === type}
              onPress={() => this.setState({ type: choice })}
            />
          ))}
        </View>
        <CommentInput
          ref={this.input}
          aria-label={translate('interface.your_comment')}
          mfKeyPlaceholder={`page.product_details.placeholder.${type}`}
          mfArgsPlaceholder={{ NAME: name }}
          keptAs={this.props.keptAs}
          style={styles.input}
          onChangeText={this.onChangeText}
        />
      </DialogCard>
    )
  }
}

const styles = StyleSheet.create({
  choices: { flexDirection: 'row', gap: space.s },
  input: { height: growingWithType(144) },
})
