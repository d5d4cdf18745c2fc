import { PureComponent } from 'react'
import { PixelRatio, StyleSheet, View } from 'react-native'
import { connect } from 'react-redux'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { GroupPicture } from '../../groups/GroupPicture'
import { MFText } from '../../i18n/MFText'
import { formatCount } from '../../i18n/numbers'
import { translate } from '../../i18n/translate'
import iconArchive from '../../img/generated/ic_inbox_archive.png'
import iconMore from '../../img/generated/ic_inbox_more.png'
import { Avatar } from '../../people/Avatar'
import { OfficialMark } from '../../people/OfficialMark'
import type { RootState } from '../../store/currentStore'
import { store } from '../../store/currentStore'
import { getEntity } from '../../store/entities/entitySelectors'
import { FixedSizeText } from '../../ui/FixedSizeText'
import { color, growingWithType, radius, space, typography } from '../../ui/theme'
import { ListingPicture } from '../ListingPicture'
import { hasMenu, showRowMenu, toggleArchived } from './rowAction'
import { getRowContent, type RowContent, rowTimeText } from './rowContent'
import { type SwipeButton, SwipeRow } from './SwipeRow'

export const rowHeight = () => growingWithType(92)

const PICTURE_SIZE = 60

type Row = RecordOf<'chat_feed'>

interface OwnProps {
  chatFeedTypedId: TypedId<'chat_feed'>
  isOpen: boolean
  onOpenChange(chatFeedTypedId: TypedId<'chat_feed'> | null): void
  onPress(row: Row): void
}

type Shown = Partial<RowContent> & { row: Row | null; time?: string }

/** Wording a row is too much work for every action, so each row does it only when records or the clock have changed. */
function makeSelectShown() {
  let seen: { entities: unknown; clock: unknown; shown: Shown } | undefined
  return (state: RootState, { chatFeedTypedId }: OwnProps): Shown => {
    const { entities, inbox: clock } = state
    if (seen?.entities === entities && seen.clock === clock) return seen.shown
    const row = getEntity(state, 'chat_feed', chatFeedTypedId)
    seen = {
      entities,
      clock,
      shown: { row, ...(row && { ...getRowContent(state, row), time: rowTimeText(row.updatedAt) }) },
    }
    return seen.shown
  }
}

function RowPicture({ about }: Pick<RowContent, 'about'>) {
  if (about.recordType === 'product')
    return <ListingPicture product={about} size={PICTURE_SIZE} style={styles.listing} />
  if (about.recordType === 'group') return <GroupPicture group={about} size={PICTURE_SIZE} />
  return <Avatar person={about} size={PICTURE_SIZE} />
}

class RowView extends PureComponent<OwnProps & Shown> {
  private onOpenChange = (isOpen: boolean) =>
    this.props.onOpenChange(isOpen ? this.props.chatFeedTypedId : null)

  private buttonsOf(row: Row): SwipeButton[] {
    const archive = {
      mfKey: `native.archive_button.${row.is_archived ? 'unarchive' : 'archive'}`,
      icon: iconArchive,
      ground: color.brandText,
      onPress: () => store.dispatch(toggleArchived(row)),
    } as const
    const more = {
      mfKey: 'adjective.more',
      icon: iconMore,
      ground: color.textMuted,
      onPress: () => store.dispatch(showRowMenu(row)),
    } as const
    return hasMenu(row) ? [more, archive] : [archive]
  }

  override render() {
    const { row, about, title, subtitle, preview, time, isOpen, onPress } = this.props
    if (!row || !about) return null
    const COUNT = row.cached_message_count
    const isUnread = COUNT > 0
    return (
      <SwipeRow
        buttons={this.buttonsOf(row)}
        isOpen={isOpen}
        onOpenChange={this.onOpenChange}
        onPress={() => onPress(row)}
      >
        <View testID="inbox-row" style={[styles.row, { height: rowHeight() }]}>
          <RowPicture about={about} />
          <View style={styles.texts}>
            <View style={styles.heading}>
              <View style={[styles.who, PixelRatio.getFontScale() > 1 && styles.whole]}>
                <MFText preformatted={title} numberOfLines={1} style={styles.title} />
                {about.recordType === 'tolvane_user' && <OfficialMark person={about} />}
              </View>
              {row.is_archived && <MFText mfKey="native.archived_label" style={styles.archived} />}
              <MFText preformatted={time} style={[typography.caption, isUnread && styles.unreadTime]} />
            </View>
            {subtitle && <MFText preformatted={subtitle} numberOfLines={1} style={styles.subtitle} />}
            <View style={styles.line}>
              <MFText
                preformatted={preview?.replace(/\s+/g, ' ')}
                numberOfLines={2}
                style={[styles.preview, isUnread && styles.unreadPreview]}
              />
              {isUnread && (
                <View
                  role="img"
                  aria-label={translate('interface.chat.unread', { COUNT })}
                  style={styles.badge}
                >
                  <FixedSizeText style={styles.count}>{formatCount({ value: COUNT })}</FixedSizeText>
                </View>
              )}
            </View>
          </View>
        </View>
      </SwipeRow>
    )
  }
}

/** One chat of the inbox. */
export const InboxRow = connect(makeSelectShown)(RowView)

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.m, paddingLeft: space.l },
  listing: { borderRadius: radius.card },
  texts: {
    flex: 1,
    alignSelf: 'stretch',
    justifyContent: 'center',
    paddingRight: space.l,
    borderBottomWidth: 1,
    borderBottomColor: color.hairline,
  },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s },
  heading: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.s },
  who: { flexGrow: 1, flexShrink: 1, flexBasis: 0, flexDirection: 'row', alignItems: 'center' },
  /** In large type the time makes way for the name. */
  whole: { flexShrink: 0, flexBasis: 'auto', maxWidth: '100%' },
  title: { ...typography.body, flexShrink: 1, lineHeight: 22, fontWeight: 'bold', color: color.heading },
  archived: {
    fontSize: 10,
    lineHeight: 16,
    paddingHorizontal: space.xs,
    borderRadius: 3,
    color: color.textMuted,
    backgroundColor: color.placeholder,
  },
  unreadTime: { color: color.brandText },
  subtitle: { ...typography.caption, flexShrink: 0, fontWeight: 'bold', color: color.text },
  preview: {
    ...typography.small,
    flex: 1,
    minWidth: 0,
    minHeight: 18,
    lineHeight: 18,
    color: color.textMuted,
  },
  unreadPreview: { color: color.heading },
  badge: {
    minWidth: 20,
    paddingHorizontal: 6,
    borderRadius: 10,
    alignItems: 'center',
    backgroundColor: color.brand,
  },
  count: { fontSize: 12, lineHeight: 20, fontWeight: 'bold', color: color.onBrand },
})
