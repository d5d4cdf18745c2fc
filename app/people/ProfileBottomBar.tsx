import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { type TypedId, typeless } from '../../contract/values'
import { ignore } from '../../device/core/settling'
import { AuthenticatedTolvaneGlowingButton } from '../account/gates/gatedControls'
import { DirectTopicFetcher } from '../data/cache/chatFetchers'
import { directChatCheckPermission as checkDirectChatPermission } from '../data/functions/chatFunctions'
import { errorMessageOf } from '../data/road/requestFailure'
import iconFollow from '../img/generated/ic_profile_follow.png'
import iconMessage from '../img/generated/ic_profile_message.png'
import { push } from '../navigation/navigationAction'
import { toastAction } from '../store/alerts/toastAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { store } from '../store/currentStore'
import { getMyTypedId, isLoggedIn } from '../store/currentUser'
import { getDirectTopicByCompositeKey, getEntity } from '../store/entities/entitySelectors'
import { trackEventAction } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { color, space, typography } from '../ui/theme'
import { explainRefusal } from './explainRefusal'
import { followTolvaneUser } from './following/following'
import { amIFollowedBy, canIFollow } from './friends'
import { shopNameOf } from './names'

const FIRST_MESSAGE = 'Hi'
const DISABLED_COLOR = '#AAAAAA'

interface OwnProps {
  tolvaneUserTypedId: TypedId<'tolvane_user'>
}

const connector = connectTo(
  (state, { tolvaneUserTypedId }: OwnProps) => {
    const currentUserTypedId = isLoggedIn(state) ? getMyTypedId(state) : null
    const pair = { firstTolvaneUserTypedId: tolvaneUserTypedId, secondTolvaneUserTypedId: currentUserTypedId }
    const directTopic = currentUserTypedId && getDirectTopicByCompositeKey(state, pair)
    return {
      currentUserTypedId,
      tolvaneUser: getEntity(state, 'tolvane_user', tolvaneUserTypedId),
      canFollow: canIFollow(state, tolvaneUserTypedId),
      isFollower: amIFollowedBy(state, tolvaneUserTypedId),
      isBlockedByMe: state.privUser.blockedUsers.includes(typeless(tolvaneUserTypedId)),
      amIBlocked: state.privUser.blockedBy.includes(typeless(tolvaneUserTypedId)),
      isConnected: state.app.connectivityType !== 'none',
      directTopicTypedId: directTopic?.id,
      lastMessageTypedId: directTopic?.last_message_id?.id,
      abCase: state.options.abTestDirectChatBtnActionType,
    }
  },
  {
    trackEventAction,
    toastAction,
    actions: { checkDirectChatPermission, explainRefusal, followTolvaneUser },
  },
)

type Props = OwnProps & ConnectedProps<typeof connector>

interface State {
  didCheckDirectTopicExistence: boolean
  allowToDM: boolean
  refusal?: string
}

class Bar extends Component<Props, State> {
  // Somebody without an account has no chat to look for, and is led to the login.
  override state: State = {
    didCheckDirectTopicExistence: !this.props.currentUserTypedId,
    allowToDM: !this.props.currentUserTypedId,
  }
  private lastPermissionCheck = 0

  override componentDidMount() {
    this.checkDirectTopicExistence()
    void this.checkDirectChatPermission()
  }

  override componentDidUpdate(before: Props) {
    const { isConnected, amIBlocked, isFollower, lastMessageTypedId } = this.props
    const isBackOnline = isConnected && !before.isConnected
    if (isBackOnline && !this.state.didCheckDirectTopicExistence) this.checkDirectTopicExistence()
    // Somebody who has written to me can be answered, whatever their settings say.
    const hasWritten = this.state.refusal && lastMessageTypedId !== before.lastMessageTypedId
    if (amIBlocked !== before.amIBlocked || isFollower !== before.isFollower || hasWritten)
      void this.checkDirectChatPermission()
  }

  private checkDirectTopicExistence() {
    const { tolvaneUserTypedId, currentUserTypedId } = this.props
    if (!currentUserTypedId) return
    const pair = { firstTolvaneUserTypedId: tolvaneUserTypedId, secondTolvaneUserTypedId: currentUserTypedId }
    new DirectTopicFetcher()
      .fetchByCompositeKey(pair)
      .then(
        () =>
          this.setState({ didCheckDirectTopicExistence: true }, () =>
            this.tagIfNoChat(TRACKING_EVENTS.AB_TEST_DM_OPEN_PROFILE),
          ),
        ignore,
      )
  }

  /** Without an answer the button stays enabled: the chat asks again. */
  private async checkDirectChatPermission() {
    const { tolvaneUserTypedId, currentUserTypedId, actions } = this.props
    if (!currentUserTypedId) return
    const check = ++this.lastPermissionCheck
    const refusal = await actions
      .checkDirectChatPermission({ recipientTypelessId: typeless(tolvaneUserTypedId) })
      .then(() => undefined, errorMessageOf)
    if (check === this.lastPermissionCheck) this.setState({ allowToDM: !refusal, refusal })
  }

  private tagIfNoChat(event: string) {
    const { directTopicTypedId, abCase, trackEventAction } = this.props
    if (!directTopicTypedId) trackEventAction.tagABTestCase(event, { case: abCase })
  }

  private get saysHi() {
    return this.props.abCase !== 'go_to_chat' && !this.props.directTopicTypedId
  }

  private onFollowPress = async () => {
    const { tolvaneUserTypedId, tolvaneUser, isFollower, actions, toastAction, trackEventAction } = this.props
    trackEventAction.tagEvent(TRACKING_EVENTS.EVENT_PRESSED_ADD_FRIEND_BUTTON, { via: 'bottom of profile' })
    await actions.followTolvaneUser(tolvaneUserTypedId, 'profile')
    toastAction.show({
      mfKey: `page.profile.label.${isFollower ? 'added_as_a_tolvane_friend' : 'followed_a_user'}`,
      mfArgs: { NAME: shopNameOf(tolvaneUser) },
    })
  }

  private onMessagePress = () => {
    const { tolvaneUser: them } = this.props
    if (!them) return
    this.tagIfNoChat(TRACKING_EVENTS.AB_TEST_DM_CLICK_MESSAGE_BUTTON)
    const initialMessage = this.saysHi ? FIRST_MESSAGE : undefined
    store.dispatch(
      push(PAGE_NAMES.DIRECT_CHAT_PAGE, { them, eventAttrSendMessagefrom: 'profile', initialMessage }),
    )
  }

  /** The back end does not count my own block, which the chat offers to lift. */
  private get refusal() {
    return this.props.isBlockedByMe ? 'sender_blocked_recipient' : this.state.refusal
  }

  private onDisabledMessagePress = () => {
    if (this.refusal) this.props.actions.explainRefusal(this.refusal, this.props.tolvaneUser)
  }

  override render() {
    const { canFollow, isBlockedByMe } = this.props
    if (!this.state.didCheckDirectTopicExistence) return null
    const look = {
      shouldResumeAction: false,
      inlineIconPosition: 'left',
      inlineIconStyle: styles.icon,
      style: styles.button,
      textStyle: styles.title,
    } as const
    return (
      <View style={styles.bar}>
        {canFollow && (
          <AuthenticatedTolvaneGlowingButton
            {...look}
            via="profilepage:follow"
            mfKey="page.profile.label.follow_user"
            inlineIconSource={iconFollow}
            onPress={this.onFollowPress}
          />
        )}
        <AuthenticatedTolvaneGlowingButton
          {...look}
          via="profilepage:dm"
          mfKey={`page.profile.label.${this.saysHi ? 'message_hi' : 'message'}`}
          inlineIconSource={iconMessage}
          disabled={!this.state.allowToDM || isBlockedByMe}
          disabledColor={DISABLED_COLOR}
          onPress={this.onMessagePress}
          onDisabledPress={this.onDisabledMessagePress}
        />
      </View>
    )
  }
}

/** Follow and Message, under another person's profile. For another pair of people it starts afresh. */
export const ProfileBottomBar = connector((props: Props) => {
  const { tolvaneUserTypedId: them, currentUserTypedId: me } = props
  return them === me ? null : <Bar key={`${me} ${them}`} {...props} />
})

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    gap: space.s,
    paddingHorizontal: space.m,
    paddingVertical: space.s,
    borderTopWidth: 1,
    borderColor: color.hairline,
    backgroundColor: color.surface,
  },
  button: { flex: 1, minHeight: 48 },
  title: { ...typography.body, color: color.onBrand },
  icon: { marginRight: space.s },
})
