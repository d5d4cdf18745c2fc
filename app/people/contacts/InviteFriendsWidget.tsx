import { Component, type ReactNode } from 'react'
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { requireAuth } from '../../account/gates/authGate'
import { MFText } from '../../i18n/MFText'
import pictureCards from '../../img/generated/cards.png'
import pictureFruit from '../../img/generated/fruit_emojis.png'
import { permissionAction } from '../../store/appLevel/permissionAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getMe } from '../../store/currentUser'
import { inBackground } from '../../store/inBackground'
import { pressed } from '../../store/pressed'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { NATIVE_DRIVER } from '../../ui/animation'
import { Button } from '../../ui/buttons/Button'
import { Icon } from '../../ui/pictures/Icon'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { color, space, TOUCH_TARGET, typography } from '../../ui/theme'
import { getAddressBookNameByE164 } from '../friends'
import { WHY_CONTACTS } from './ContactPermissionDialog'
import {
  fetchBuildTabInviteList,
  inviteFriend,
  mayMatchContacts,
  mayReadContacts,
  rewind,
  skipCurrentlyInviting,
} from './contactsAction'
import { type CardFace, type CardLook, InviteCard, randomLook } from './InviteCard'
import { offeredE164 } from './inviteWalk'

const STACK = { width: 290, height: 173 }
const LEAVING_MS = 300
const RETURNING_MS = 250

interface OwnProps {
  /** Where the widget stands, for analytics. */
  etAttributeVia: string
  style?: StyleProp<ViewStyle>
}

const connector = connectTo(
  (state) => {
    const e164 = offeredE164(state.friends)
    return {
      followerCount: getMe(state)?.follower_count ?? 0,
      contactPermissionGranted: mayReadContacts(state),
      mayMatch: mayMatchContacts(state),
      isLoading: state.friends.uploadingContactToServer,
      canRewind: state.friends.canRewind,
      e164,
      name: getAddressBookNameByE164(state, e164) ?? '',
      inDegree: state.friends.e164ToInDegreeMap[e164 ?? ''] ?? 0,
    }
  },
  {
    permissionAction,
    actions: { fetchBuildTabInviteList, inviteFriend, skipCurrentlyInviting, rewind, requireAuth, tagEvent },
  },
)

type Props = OwnProps & ConnectedProps<typeof connector>

interface State {
  look: CardLook
  /** A copy of the card that was on top, for as long as its change is animated. */
  former: CardFace | null
  isRewinding: boolean
}

class Widget extends Component<Props, State> {
  override state: State = { look: randomLook(), former: null, isRewinding: false }
  /** Both go from 0 to 1: the former card flies at the reader, a rewound one slides in over it. */
  private readonly leaving = new Animated.Value(0)
  private readonly returning = new Animated.Value(0)
  private readonly leavingStyle = {
    opacity: this.leaving.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }),
    transform: [{ scale: this.leaving.interpolate({ inputRange: [0, 1], outputRange: [1, 3] }) }],
  }
  private readonly returningStyle = {
    opacity: this.returning,
    transform: [
      { translateY: this.returning.interpolate({ inputRange: [0, 1], outputRange: [STACK.height, 0] }) },
    ],
  }
  private hasAsked = false

  override componentDidMount() {
    this.report(TRACKING_EVENTS.EVENT_SHOWN_END_OF_FEED_INVITATION_WIDGET)
  }

  override componentDidUpdate(before: Props) {
    const { mayMatch, actions } = this.props
    if (this.hasAsked && mayMatch && !before.mayMatch) pressed(actions.fetchBuildTabInviteList())
  }

  private report(event: string) {
    this.props.actions.tagEvent(event, { via: this.props.etAttributeVia })
  }

  private get face(): CardFace {
    const { name, inDegree, canRewind } = this.props
    return { ...this.state.look, name, inDegree, canRewind }
  }

  private changeCard(move: () => Promise<void>, isRewinding = false) {
    const [progress, duration] = isRewinding ? [this.returning, RETURNING_MS] : [this.leaving, LEAVING_MS]
    // A second skip goes on from where the first has come; anything else starts afresh.
    if (isRewinding || this.state.isRewinding || !this.state.former) {
      this.leaving.setValue(0)
      this.returning.setValue(0)
    }
    this.setState({ former: this.face, look: randomLook(), isRewinding }, () =>
      Animated.timing(progress, { toValue: 1, duration, useNativeDriver: NATIVE_DRIVER }).start(
        ({ finished }) => finished && this.setState({ former: null, isRewinding: false }),
      ),
    )
    inBackground(move)
  }

  private onSkip = () => {
    this.report(TRACKING_EVENTS.EVENT_PRESSED_SKIP_IN_INVITATION_WIDGET)
    this.changeCard(this.props.actions.skipCurrentlyInviting)
  }

  private onInvite = () => {
    const { e164, actions } = this.props
    this.report(TRACKING_EVENTS.EVENT_PRESSED_INVITE_IN_INVITATION_WIDGET)
    if (e164) this.changeCard(() => actions.inviteFriend({ e164, inviteType: 'widget', via: 'widget' }))
  }

  private onRewind = () => {
    this.props.actions.tagEvent(TRACKING_EVENTS.EVENT_PRESSED_REWIND_IN_INVITATION_WIDGET)
    this.changeCard(this.props.actions.rewind, true)
  }

  private onFindFriends = () => {
    this.hasAsked = true
    this.props.actions.requireAuth({ via: 'invitewidge:find-friends' }, () => {
      this.report(TRACKING_EVENTS.EVENT_PRESSED_SEE_FRIENDS_ITEMS_IN_INVITATION_WIDGET)
      this.props.permissionAction.requestContactPermission(WHY_CONTACTS)
    })
  }

  private renderTop(): ReactNode {
    const { mayMatch, isLoading } = this.props
    if (mayMatch && isLoading) return <LoadingIndicator style={styles.spinner} />
    if (mayMatch)
      return (
        <InviteCard {...this.face} onSkip={this.onSkip} onInvite={this.onInvite} onRewind={this.onRewind} />
      )
    return (
      <View style={styles.pitch}>
        <MFText mfKey="page.item_feed.label.no_contact_permission" style={styles.text} />
        <Icon source={pictureFruit} />
        <Button
          mfKey="page.item_feed.label.tap_to_find_friends"
          style={styles.find}
          onPress={this.onFindFriends}
        />
      </View>
    )
  }

  override render() {
    const { mayMatch, isLoading, e164, contactPermissionGranted, followerCount, style } = this.props
    const { former, isRewinding } = this.state
    const noMorePeopleToInvite = mayMatch && !isLoading && !e164
    if (noMorePeopleToInvite) return null
    return (
      <View testID="invite-widget" style={[styles.widget, style]}>
        {contactPermissionGranted && (
          <MFText
            mfKey="page.item_feed.label.number_of_followers"
            mfArgs={{ NUM: followerCount }}
            style={styles.text}
          />
        )}
        <View style={STACK}>
          <Icon source={pictureCards} />
          <View style={styles.top}>{this.renderTop()}</View>
          {former && (
            <Animated.View aria-hidden style={[styles.top, styles.copy, this.leavingStyle]}>
              <InviteCard {...former} />
            </Animated.View>
          )}
          {isRewinding && (
            <Animated.View aria-hidden style={[styles.top, styles.copy, this.returningStyle]}>
              <InviteCard {...this.face} />
            </Animated.View>
          )}
        </View>
      </View>
    )
  }
}

/** A stack of cards for the end of a list: my contacts to invite one by one, or the offer to find them. */
export const InviteFriendsWidget = connector(Widget)

const styles = StyleSheet.create({
  widget: {
    alignItems: 'center',
    gap: space.m,
    paddingVertical: space.l,
    paddingHorizontal: space.m,
    overflow: 'hidden',
  },
  text: { ...typography.small, textAlign: 'center' },
  top: { position: 'absolute', top: 0, left: 2, width: 286, height: 159 },
  copy: {
    borderRadius: 4,
    borderWidth: 1,
    borderColor: color.border,
    backgroundColor: color.surface,
    pointerEvents: 'none',
  },
  spinner: { flex: 1 },
  pitch: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'space-between',
    padding: space.l,
    paddingTop: space.m,
  },
  find: { alignSelf: 'stretch', minHeight: TOUCH_TARGET, paddingHorizontal: 0 },
})
