import { Component } from 'react'
import { Animated, StyleSheet, View } from 'react-native'
import { makeRecord } from '../../contract/records'
import { uuid } from '../../device/core/ids'
import { Keyboard } from '../../device/screen/keyboard'
import { saveNPSSurveyRecord } from '../data/road/recordOperations'
import { MFText } from '../i18n/MFText'
import { translate } from '../i18n/translate'
import { store } from '../store/currentStore'
import { inBackground } from '../store/inBackground'
import { forgetText, textKey } from '../store/storage/keptTexts'
import { storage } from '../store/storage/storage'
import { ONE_DAY_IN_MS } from '../store/vocabulary/limits'
import { Button } from '../ui/buttons/Button'
import { CommentInput } from '../ui/dialogs/CommentDialog'
import { DialogButtonRow, DialogCard, showSheet } from '../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { Touchable } from '../ui/Touchable'
import { color, space, TOUCH_TARGET, typography } from '../ui/theme'
import { showCustomRateDialog } from './rateAtStoreDialogAction'
import { whenUndisturbed } from './undisturbed'

const QUIET_AFTER_ANSWER_MS = 30 * ONE_DAY_IN_MS
const SCORES = [10, 9, 8, 7, 6, 5, 4, 3, 2, 1]
const HIGH_SCORE = 9
const KEPT_AS = textKey('survey')

interface Props {
  /** `score` is null when the person has taken it back. */
  onScore(score: number | null): void
}

interface State {
  page: 0 | 1
  /** The other page is drawn only while one slides in, so that focus and screen readers never land on it. */
  isSliding: boolean
  score: number
  comment: string
}

/** Asks how likely the person is to recommend the app, and why. */
export class NPSSurveyDialog extends Component<Props, State> {
  static async showIfLastSubmitOver30Days() {
    const answeredAt = await storage.getNPSLastSubmittedDateTimestamp()
    if (answeredAt !== null && Date.now() - answeredAt < QUIET_AFTER_ANSWER_MS) return
    let isHighScore = false
    const onScore = (score: number | null) => {
      isHighScore = score !== null && score >= HIGH_SCORE
    }
    await whenUndisturbed(() =>
      showSheet({
        renderDialog: () => <NPSSurveyDialog onScore={onScore} />,
        onDismissAnimationDidEnd: () => isHighScore && store.dispatch(showCustomRateDialog()),
      }),
    )
  }

  override state: State = { page: 0, isSliding: false, score: 0, comment: '' }
  private slide = new Animated.Value(0)
  private left = this.slide.interpolate({ inputRange: [0, 1], outputRange: ['0%', '-100%'] })

  private slideTo(page: State['page']) {
    this.setState({ page, isSliding: true })
    Animated.spring(this.slide, {
      toValue: page,
      tension: 65,
      friction: 10,
      overshootClamping: true,
      useNativeDriver: false,
    }).start(({ finished }) => finished && this.setState({ isSliding: false }))
  }

  private onScore(score: number) {
    this.setState({ score })
    this.props.onScore(score)
    this.slideTo(1)
  }

  private onBack = () => {
    this.props.onScore(null)
    Keyboard.dismiss()
    this.slideTo(0)
  }

  private async submit(answer: { comment?: string }) {
    const survey = makeRecord('nps_survey', uuid(), { rating: this.state.score, ...answer })
    inBackground(() => storage.setNPSLastSubmittedDateTimestamp(Date.now()))
    Keyboard.dismiss()
    void TolvaneDialog.dismiss()
    await store.dispatch(saveNPSSurveyRecord(survey))
    store.dispatch(forgetText(KEPT_AS))
  }

  private renderScores() {
    return (
      <DialogCard
        kind="sheet"
        mfKeyTitle="view.nps.page0.title"
        mfKeyText="view.nps.page0.subtitle"
        onClose={TolvaneDialog.cancel}
      >
        <View style={styles.scores}>
          {SCORES.map((score) => (
            <Touchable
              key={score}
              hasText
              feedback="highlight"
              style={styles.score}
              onPress={() => this.onScore(score)}
            >
              <MFText mfKey="view.nps.option" mfArgs={{ NUM: String(score) }} style={styles.scoreText} />
            </Touchable>
          ))}
        </View>
      </DialogCard>
    )
  }

  private renderComment() {
    const { score, comment } = this.state
    const hint = translate('view.nps.label.tell_us_a_bit_more_why_you_chose_', { NUM: String(score) })
    return (
      <DialogCard
        kind="sheet"
        mfKeyTitle="view.nps.page1.title"
        mfKeyText="view.nps.page1.subtitle"
        footer={
          <DialogButtonRow>
            <Button kind="secondary" mfKey="verb.skip" onPress={() => this.submit({})} />
            <Button mfKey="verb.send" onPress={() => this.submit({ comment })} />
          </DialogButtonRow>
        }
        onBack={this.onBack}
      >
        <CommentInput
          aria-label={hint}
          placeholder={hint}
          keptAs={KEPT_AS}
          onChangeText={(text) => this.setState({ comment: text })}
        />
      </DialogCard>
    )
  }

  override render() {
    const { page, isSliding } = this.state
    return (
      <Animated.View style={[styles.pages, { left: this.left }]}>
        <View style={styles.page}>{(page === 0 || isSliding) && this.renderScores()}</View>
        <View style={styles.page}>{(page === 1 || isSliding) && this.renderComment()}</View>
      </Animated.View>
    )
  }
}

const styles = StyleSheet.create({
  pages: { flexShrink: 1, flexDirection: 'row' },
  page: { width: '100%', justifyContent: 'flex-end' },
  scores: { marginHorizontal: -space.l, marginBottom: -space.s },
  score: {
    minHeight: TOUCH_TARGET,
    justifyContent: 'center',
    paddingHorizontal: space.xl,
    borderTopWidth: 1,
    borderTopColor: color.hairline,
    outlineOffset: -2,
  },
  scoreText: { ...typography.body, textAlign: 'center' },
})
