import { StyleSheet } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import backdrop from '../../img/generated/bg-build-section-0-header.png'
import { push } from '../../navigation/navigationAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getMe, isLoggedIn } from '../../store/currentUser'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Touchable } from '../../ui/Touchable'
import { color, radius, shadow, space, typography } from '../../ui/theme'
import { Banner } from './Banner'

const openFollowers = (tolvaneUserTypedId: TypedId<'tolvane_user'>) =>
  store.dispatch(
    push(PAGE_NAMES.FOLLOW_LIST_PAGE, {
      tolvaneUserTypedId,
      isMyProfile: true,
      followType: 'follower',
      etFollowActionAttributeVia: 'followers list',
      etFollowAttrVia: 'build_tab_follower',
    }),
  )

const connector = connectTo((state) => ({ me: isLoggedIn(state) ? getMe(state) : null }))

const Header = ({ me }: ConnectedProps<typeof connector>) => (
  <Banner picture={backdrop} mfKeyTitle="page.item_feed.build.title" style={styles.banner}>
    <MFText
      preformatted={`${translate('page.item_feed.build.subtitle')} ${translate('page.item_feed.build.subtitle.emoji')}`}
      style={styles.subtitle}
    />
    {typeof me?.follower_count === 'number' && (
      <Touchable hasText style={styles.tile} onPress={() => openFollowers(me.id)}>
        <MFText preformatted={String(me.follower_count)} style={typography.title} />
        <MFText mfKey="unit.follower" mfArgs={{ NUM: me.follower_count }} style={typography.caption} />
      </Touchable>
    )}
  </Banner>
)

export const BuildTabHeader = connector(Header)

const styles = StyleSheet.create({
  // In a lower banner the ornaments of its picture would move in on the text.
  banner: { minHeight: 220 },
  subtitle: { ...typography.small, textAlign: 'center' },
  tile: {
    ...shadow,
    minWidth: 104,
    alignItems: 'center',
    padding: space.s,
    borderRadius: radius.card,
    backgroundColor: color.surface,
  },
})
