import { Component, createRef, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { ChatRecordType } from '../../../contract/deals/chatRecords'
import type { MaybeTypedId, TypedId } from '../../../contract/values'
import { KeyboardHiddenView } from '../../../device/screen/screen'
import { AUTH_LEVEL, requireAuth } from '../../account/gates/authGate'
import { blockUserIfNotEmailVerified } from '../../account/gates/emailGate'
import { getMessageItems } from '../../data/records/messageSync'
import { errorMessageOf } from '../../data/road/requestFailure'
import { alertUnlessTold } from '../../data/road/telling'
import {
  type PickedImage,
  removeMessage,
  resendMessage,
  type SendTarget,
  sendMessage,
} from '../../deal/messages/sending'
import { MessageTemplateList, MessageTemplateRoom } from '../../deal/templates/MessageTemplateList'
import { type MessageRole, TEMPLATE_MESSAGE } from '../../deal/templates/messageTemplates'
import { type MessageKey, translate } from '../../i18n/translate'
import { actionSheetAction } from '../../store/alerts/actionSheetAction'
import { store } from '../../store/currentStore'
import { getMyTypedId, isLoggedIn } from '../../store/currentUser'
import { getEntity } from '../../store/entities/entitySelectors'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { TLNRepeatableImage } from '../../ui/pictures/TLNRepeatableImage'
import { color, space } from '../../ui/theme'
import { MessageList } from '../messages/MessageList'
import { type DealIds, getParties, getSenderId } from '../messages/parties'
import { ActiveChat } from './ActiveChat'
import { askForPicture } from './askForPicture'
import { InputBar } from './InputBar'

interface Props extends Pick<SendTarget, 'chatType' | 'extraLambdaArgs'> {
  /** Absent until the back end has made the chat. */
  chatTypedId: MaybeTypedId<ChatRecordType>
  tempChatTypedId?: MaybeTypedId<ChatRecordType>
  deal?: DealIds
  isScreenActive: boolean
  /** For analytics: where the chat was opened from, and what a typed message is called. */
  from?: string
  typedMessageType?: string
  /** Shown while nobody has written. */
  empty?: ReactNode
  /** The first words are on their way. */
  isBeginning?: boolean
  hideInput?: boolean
  mfKeyPlaceholder?: MessageKey
  /** Nothing can be written while this is given; it runs at a tap on the input bar. */
  onLockedPress?(): void
  /** Neither a login nor a name is asked for. */
  isOpenToAnybody?: boolean
  /** Whose ready messages are offered; none without it. */
  templateRole?: MessageRole
  /** Keeps room for the ready messages until it is known whether they may be offered. */
  areTemplatesPending?: boolean
  /** Stops a press by answering false. */
  beforeSend?(): boolean
  onSent?(): void
  onMeBlockedThem?(): void
  onThemBlockedMe?(): void
  /** The recipient's settings do not let me write to them. */
  onTurnedAway?(reason: string): void
  /** Stands between the messages and the input bar. */
  children?: ReactNode
}

type Outcome = 'sent' | 'failed' | 'refused'

/** A second tap on a ready message within this time is taken for a double tap. */
const SAME_TAP_MS = 2000

const BACKGROUND = { uri: 'chat_bg' } as const

/** The body of every chat page: its messages, and the means to add one. */
export class ChatRoom extends Component<Props> {
  private readonly inputBar = createRef<InputBar>()
  private lastTemplate?: { mfKey: MessageKey; at: number }

  /** Sends a text in the person's name, past the login gate. Returns whether it arrived. */
  async sendText(text: string, messageType: string | undefined): Promise<boolean> {
    if (store.dispatch(blockUserIfNotEmailVerified())) return false
    return (await this.send({ text }, messageType)) === 'sent'
  }

  private get address() {
    const { chatType, chatTypedId, tempChatTypedId, extraLambdaArgs } = this.props
    return { chatType, chatTypedId, tempChatTypedId, extraLambdaArgs }
  }

  private get typedMessageType() {
    return this.props.typedMessageType ?? TRACKING_EVENTS.MANUAL_MESSAGE
  }

  private instructionFor = (message_type: string | undefined) => ({
    eventName: TRACKING_EVENTS.EVENT_SEND_MESSAGE,
    attributes: { message_type, from: this.props.from },
  })

  private findOwnMessage(fits: (content: string | undefined) => boolean = () => true) {
    const state = store.getState()
    const { chatTypedId, tempChatTypedId, deal } = this.props
    for (const { id } of getMessageItems(state, chatTypedId ?? tempChatTypedId)) {
      const message = getEntity(state, 'message', id)
      if (
        message &&
        fits(message.content) &&
        getSenderId(state, message, deal?.buyerTypedId) === getMyTypedId(state)
      )
        return message
    }
    return null
  }

  private async send(
    { text = '', image }: { text?: string; image?: PickedImage },
    messageType: string | undefined,
  ): Promise<Outcome> {
    if (!isLoggedIn(store.getState()) && !this.findOwnMessage())
      store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_START_ANONYMOUS_CHAT))
    const etInstruction = this.instructionFor(messageType)
    return this.follow(
      store.dispatch(sendMessage({ ...this.address, text, image, etInstruction })),
      () => this.findOwnMessage((content) => content === text)?.hasError,
    )
  }

  /** Tells how a send has ended. One that fails in the ordinary way does not reject, but marks its message. */
  private async follow(sending: Promise<unknown>, isMarked: () => boolean | undefined): Promise<Outcome> {
    try {
      await sending
    } catch (failure) {
      const reason = errorMessageOf(failure)
      if (reason === 'sender_blocked_recipient') this.props.onMeBlockedThem?.()
      else if (reason === 'sender_is_blocked_by_recipient') this.props.onThemBlockedMe?.()
      else if (reason === 'nobody_can_dm_recipient' || reason === 'recipient_does_not_follow_sender')
        this.props.onTurnedAway?.(reason)
      else store.dispatch(alertUnlessTold(failure))
      return 'refused'
    }
    if (isMarked()) return 'failed'
    this.props.onSent?.()
    return 'sent'
  }

  /** Runs `write` when the person may write here, which can be after a login. */
  private whenAllowed(write: () => unknown) {
    const { isOpenToAnybody, deal } = this.props
    const run = () => {
      // After a login the bar may be gone: its page has closed, or the listing has become one's own.
      if (!this.inputBar.current || this.props.beforeSend?.() === false) return
      if (!store.dispatch(blockUserIfNotEmailVerified())) write()
    }
    if (isOpenToAnybody) return run()
    const state = store.getState()
    const minAuthLevel = deal && state.app.isAnonymousUserChatSupported ? AUTH_LEVEL.WITH_NAME : undefined
    const context = { seller: getParties(state, deal ?? {}).owner }
    store.dispatch(requireAuth({ via: 'chatpage:send-message', minAuthLevel, context }, run))
  }

  private onSendPress = () =>
    this.whenAllowed(async () => {
      const text = this.inputBar.current?.text
      if (!text) return
      this.inputBar.current?.clear()
      if ((await this.send({ text }, this.typedMessageType)) === 'refused')
        this.inputBar.current?.putBack(text)
    })

  private onCameraPress = () =>
    this.whenAllowed(() =>
      store.dispatch(askForPicture((image) => this.send({ image }, TRACKING_EVENTS.PHOTO_MESSAGE))),
    )

  private onTemplatePress = (mfKey: MessageKey) => {
    const { templateRole } = this.props
    this.whenAllowed(() => {
      const { lastTemplate } = this
      this.lastTemplate = { mfKey, at: Date.now() }
      if (lastTemplate?.mfKey === mfKey && Date.now() - lastTemplate.at < SAME_TAP_MS) return
      const hasBecomeSeller = this.props.templateRole === 'seller' && templateRole !== 'seller'
      if (!hasBecomeSeller) void this.send({ text: translate(mfKey) }, TEMPLATE_MESSAGE)
    })
  }

  private resend(messageTypedId: TypedId<'message'>) {
    const stored = () => getEntity(store.getState(), 'message', messageTypedId)
    const etInstruction = this.instructionFor(
      stored()?.image ? TRACKING_EVENTS.PHOTO_MESSAGE : this.typedMessageType,
    )
    const sending = store.dispatch(resendMessage({ ...this.address, messageTypedId, etInstruction }))
    return this.follow(sending, () => stored()?.hasError)
  }

  private onUnsentPress = (messageTypedId: TypedId<'message'>) => {
    const remove = () => store.dispatch(removeMessage({ ...this.address, messageTypedId }))
    store.dispatch(
      actionSheetAction.show({
        mfKeyTitle: 'page.chat.label.message_has_not_been_sent_yet',
        items: [
          { mfKey: 'page.chat.label.try_again', callback: () => this.resend(messageTypedId) },
          { mfKey: 'page.chat.label.delete_message', callback: remove },
        ],
        destructiveButtonIndex: 1,
      }),
    )
  }

  override render() {
    const { chatTypedId, tempChatTypedId, deal, isScreenActive, empty, hideInput, children } = this.props
    const { isBeginning, templateRole, areTemplatesPending } = this.props
    return (
      <>
        {chatTypedId && isScreenActive && <ActiveChat chatTypedId={chatTypedId} />}
        <TLNRepeatableImage source={BACKGROUND} style={styles.messages}>
          <MessageList
            chatTypedId={chatTypedId}
            tempChatTypedId={tempChatTypedId}
            productTypedId={deal?.productTypedId}
            buyerTypedId={deal?.buyerTypedId}
            isScreenActive={isScreenActive}
            empty={empty}
            isBeginning={isBeginning}
            onUnsentPress={this.onUnsentPress}
          />
        </TLNRepeatableImage>
        <View style={styles.desk}>
          {children}
          {!hideInput && templateRole && (
            <KeyboardHiddenView>
              {areTemplatesPending ? (
                <MessageTemplateRoom style={styles.templates} />
              ) : (
                <MessageTemplateList
                  messageRole={templateRole}
                  style={styles.templates}
                  onPressMessageTemplate={this.onTemplatePress}
                />
              )}
            </KeyboardHiddenView>
          )}
          {!hideInput && (
            <InputBar
              ref={this.inputBar}
              chatTypedId={chatTypedId}
              tempChatTypedId={tempChatTypedId}
              mfKeyPlaceholder={this.props.mfKeyPlaceholder}
              onLockedPress={this.props.onLockedPress}
              onSendPress={this.onSendPress}
              onCameraPress={this.onCameraPress}
            />
          )}
        </View>
      </>
    )
  }
}

const styles = StyleSheet.create({
  messages: { flex: 1, paddingBottom: space.xs },
  desk: { borderTopWidth: 1, borderTopColor: color.hairline, backgroundColor: color.surface },
  templates: { marginBottom: -space.xs },
})
