import { Fragment } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { showTeamListingTutorial } from '../../groups/teams/TeamTutorialDialog'
import { MFText } from '../../i18n/MFText'
import iconRemove from '../../img/generated/ic_member_remove.png'
import { push } from '../../navigation/navigationAction'
import { Avatar } from '../../people/Avatar'
import { fullNameOf } from '../../people/names'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getMyTypedId } from '../../store/currentUser'
import { EMPTY_OBJECT } from '../../store/entities/empties'
import {
  getEntity,
  getProductTypedIdToGroupToTolvaneUserTypedId,
  getTopicInvitedByMap,
  getTopicMemberTypedIds,
} from '../../store/entities/entitySelectors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { IconButton } from '../../ui/buttons/IconButton'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, listRow, radius, space, typography } from '../../ui/theme'
import { type Member, memberSections } from './memberSections'

interface Removing {
  onRemovePress(memberTypedId: TypedId<'tolvane_user'>): void
}

const rowConnector = connectTo((state, { typedId }: Member & Removing) => ({
  person: getEntity(state, 'tolvane_user', typedId),
}))

const MemberRow = rowConnector(
  ({
    typedId,
    person,
    tag,
    isRemovable,
    onRemovePress,
  }: Member & Removing & ConnectedProps<typeof rowConnector>) => (
    <View style={styles.row}>
      <Touchable
        hasText
        feedback="highlight"
        disabled={person?.is_anonymous}
        style={styles.person}
        onPress={() => store.dispatch(push(PAGE_NAMES.PROFILE_PAGE, { userTypedId: typedId }))}
      >
        <Avatar person={person} size={44} />
        <MFText preformatted={fullNameOf(person)} numberOfLines={2} style={styles.name} />
        {tag && <MFText mfKey={`page.item_chat_members.members.label.${tag}`} style={styles.tag} />}
      </Touchable>
      {isRemovable && (
        <IconButton
          source={iconRemove}
          mfKeyLabel="interface.chat.remove_member"
          mfArgsLabel={{ NAME: fullNameOf(person) }}
          style={styles.remove}
          onPress={() => onRemovePress(typedId)}
        />
      )}
    </View>
  ),
)

const connector = connectTo((state, { topicTypedId }: { topicTypedId: TypedId<'topic'> } & Removing) => {
  const topic = getEntity(state, 'topic', topicTypedId)
  return {
    topic,
    myTypedId: getMyTypedId(state),
    teams: getProductTypedIdToGroupToTolvaneUserTypedId(state, topic?.product.id),
    invitedTypedIds: getTopicMemberTypedIds(state, topicTypedId),
    invitedBy: getTopicInvitedByMap(state, topicTypedId) ?? EMPTY_OBJECT,
  }
})

/** Who is in an item chat, side by side. */
export const MemberList = connector((props: Removing & ConnectedProps<typeof connector>) => {
  const { topic, myTypedId, teams, invitedTypedIds, invitedBy, onRemovePress } = props
  if (!topic) return <SkeletonRows count={2} />
  const teamTypedIds = Object.values(teams).flatMap((team) => team.toArray())
  const sides = { ownerTypedId: topic.product_owner.id, buyerTypedId: topic.product_buyer.id }
  const sections = memberSections({ ...sides, teamTypedIds, invitedTypedIds, invitedBy }, myTypedId)
  return (
    <ScrollView keyboardShouldPersistTaps="handled">
      {(['seller', 'buyer'] as const).map((side) => (
        <Fragment key={side}>
          <MFText
            role="heading"
            mfKey={`page.item_chat_members.section.title.${side}`}
            mfArgs={{ COUNT: sections[side].length }}
            style={styles.heading}
          />
          {sections[side].map((member) => (
            <MemberRow key={member.typedId} {...member} onRemovePress={onRemovePress} />
          ))}
        </Fragment>
      ))}
      <Button
        kind="text"
        mfKey="page.item_chat_members.footer"
        textStyle={typography.small}
        onPress={() => store.dispatch(showTeamListingTutorial())}
      />
    </ScrollView>
  )
})

const styles = StyleSheet.create({
  heading: {
    ...typography.caption,
    fontWeight: 'bold',
    paddingHorizontal: space.l,
    paddingVertical: space.s,
    backgroundColor: color.ground,
  },
  row: { flexDirection: 'row', alignItems: 'center' },
  person: { ...listRow, flex: 1, paddingVertical: 10 },
  name: { ...typography.body, flex: 1, color: color.heading },
  tag: {
    ...typography.caption,
    paddingHorizontal: space.s,
    paddingVertical: 2,
    borderRadius: radius.card,
    color: color.brandText,
    backgroundColor: color.brandSoft,
  },
  remove: { marginRight: space.s },
})
