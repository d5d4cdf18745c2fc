import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { KeyboardHiddenView } from '../../../device/screen/screen'
import { GroupPicture } from '../../groups/GroupPicture'
import { GroupToolbar } from '../../groups/GroupToolbar'
import { openInvitePage } from '../../groups/openInvitePage'
import { fetchGroupTopic } from '../../groups/state/fetchGroupTopic'
import { getIsKnownOutsider } from '../../groups/state/group'
import { fetchGroupInfo } from '../../groups/state/groupDetails'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity, getGroupTopicByGroupTypedId } from '../../store/entities/entitySelectors'
import { inBackground } from '../../store/inBackground'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { FittingText } from '../../ui/FittingText'
import { Page } from '../../ui/pages/Page'
import { LoadingIndicator } from '../../ui/states/LoadingIndicator'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'
import { ChatRoom } from '../room/ChatRoom'

declare module '../../navigation/routes' {
  interface RouteParams {
    GroupChatPage: {
      groupTypedId: TypedId<'group'>
      fromGroupDetail?: boolean
      eventAttrSendMessagefrom?: string
    }
  }
}

const connector = connectTo(
  (state, { groupTypedId }: ScreenProps<'GroupChatPage'>) => ({
    group: getEntity(state, 'group', groupTypedId),
    chatTypedId: getGroupTopicByGroupTypedId(state, groupTypedId)?.id,
    thumbUpCount: state.group.statsByTypedId[groupTypedId]?.thumbUpCount,
    isOutsider: getIsKnownOutsider(state, groupTypedId),
  }),
  { actions: { fetchGroupInfo, fetchGroupTopic, openInvitePage, tagEvent } },
)

type Props = ConnectedProps<typeof connector> & ScreenProps<'GroupChatPage'>

class GroupChat extends Component<Props> {
  /** I have left or was removed while the page was open. */
  private isOut = false

  override componentDidMount() {
    const { groupTypedId, actions } = this.props
    actions.tagEvent(TRACKING_EVENTS.EVENT_ENTER_GROUP_CHAT)
    actions.fetchGroupTopic(groupTypedId).catch(this.leave)
    inBackground(() => actions.fetchGroupInfo({ groupTypedId }))
  }

  override componentDidUpdate(before: Props) {
    const { isOutsider, isScreenActive } = this.props
    this.isOut = isOutsider && (this.isOut || !before.isOutsider)
    if (!this.isOut || !isScreenActive) return
    this.isOut = false
    this.leave()
  }

  /** Leaves only while this page is in front: going back would otherwise close whatever the person has opened above. */
  private leave = () =>
    void runAfterInteractions(() => this.props.isInFront() && this.props.navigationAction.pop())

  private onPressSellInGroup = () =>
    this.props.navigationAction.presentModal(PAGE_NAMES.GROUP_ADD_ITEMS_PAGE, {
      groupTypedId: this.props.groupTypedId,
    })

  private onPressBrowse = () => {
    const { groupTypedId, fromGroupDetail, navigationAction } = this.props
    if (fromGroupDetail) navigationAction.pop()
    else
      navigationAction.push(PAGE_NAMES.GROUP_DETAIL_PAGE, {
        groupTypedId,
        fromGroupChat: true,
        etAttrFrom: 'chat',
      })
  }

  private onPressInfo = () => {
    const { groupTypedId, navigationAction } = this.props
    const onLeftGroup = () => navigationAction.dismissModal()
    navigationAction.presentModal(PAGE_NAMES.GROUP_INFO_PAGE, { groupTypedId, onLeftGroup })
  }

  private onPressInvite = () => this.props.actions.openInvitePage(this.props.groupTypedId)

  private renderTitle() {
    const { group, thumbUpCount } = this.props
    if (!group) return undefined
    const counts = [
      translate('view.group_item.subtitle.member_count', { COUNT: group.member_count }),
      thumbUpCount && translate('interface.count.thumbs_up', { COUNT: thumbUpCount }),
    ]
    return (
      <Touchable hasText style={styles.title} onPress={this.onPressInfo}>
        <GroupPicture group={group} size={36} />
        <View style={styles.fill}>
          <View style={styles.nameLine}>
            <FittingText
              preformatted={group.name}
              fontSize={typography.body.fontSize}
              smallestFontSize={12}
              style={styles.name}
            />
          </View>
          <MFText
            preformatted={counts.filter(Boolean).join(' · ')}
            numberOfLines={1}
            style={typography.caption}
          />
        </View>
      </Touchable>
    )
  }

  override render() {
    const { chatTypedId, isScreenActive, eventAttrSendMessagefrom } = this.props
    return (
      <Page preformattedTitle={this.props.group?.name} center={this.renderTitle()}>
        <KeyboardHiddenView>
          <GroupToolbar
            type={GroupToolbar.TYPE_CHAT}
            onPressSellInGroup={this.onPressSellInGroup}
            onPressBrowse={this.onPressBrowse}
            onPressInfo={this.onPressInfo}
            onPressInvite={this.onPressInvite}
          />
        </KeyboardHiddenView>
        {chatTypedId ? (
          <ChatRoom
            chatType="groupchat"
            chatTypedId={chatTypedId}
            isScreenActive={isScreenActive}
            from={eventAttrSendMessagefrom}
            typedMessageType={TRACKING_EVENTS.GROUP_MESSAGE}
          />
        ) : (
          <LoadingIndicator style={styles.fill} />
        )}
      </Page>
    )
  }
}

export const GroupChatPage = connector(GroupChat)

const styles = StyleSheet.create({
  fill: { flex: 1 },
  title: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.s, paddingHorizontal: space.xs },
  nameLine: { flexDirection: 'row' },
  name: { fontWeight: 'bold', color: color.heading },
})
