import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { showLogin } from '../../account/gates/authGate'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import iconPlus from '../../img/generated/ic_create_group_plus.png'
import { presentModal } from '../../navigation/navigationAction'
import type { Thunk } from '../../store/action'
import { store } from '../../store/currentStore'
import { isLoggedIn } from '../../store/currentUser'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Icon } from '../../ui/pictures/Icon'
import { Strip } from '../../ui/scrolling/Strip'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space, typography } from '../../ui/theme'
import { tagGroupStarted } from './creationEvents'
import { GROUP_TEMPLATES, type GroupTemplate } from './groupTemplates'

const TILE = { width: 168, height: 60 }

const titleOf = ({ name }: GroupTemplate) => translate(`page.group_landing.create_group_list.${name}`)

const startFrom =
  (template: GroupTemplate): Thunk =>
  (dispatch, getState) => {
    if (!isLoggedIn(getState())) return dispatch(showLogin({}, 'creategrouplist:new-group'))
    dispatch(
      presentModal(PAGE_NAMES.NEW_GROUP_PAGE, {
        initialGroupName: titleOf(template),
        initialGroupImage: template.picture,
        initialIsPublicGroup: template.isPublic,
      }),
    )
    dispatch(tagGroupStarted({ from: 'group-listing-template', via: template.name }))
  }

const renderTile = (template: GroupTemplate) => (
  <Touchable
    key={template.name}
    hasText
    style={styles.tile}
    onPress={() => store.dispatch(startFrom(template))}
  >
    <MFText
      preformatted={titleOf(template)}
      numberOfLines={3}
      maxFontSizeMultiplier={1.2}
      style={styles.name}
    />
    <Icon source={template.icon} />
    <Icon source={iconPlus} style={styles.plus} />
  </Touchable>
)

/** The ready-made kinds of group, in columns of two. */
export const CreateGroupList = memo(() => (
  <View style={styles.section}>
    <MFText role="heading" mfKey="page.group_landing.create_group" style={styles.title} />
    <MFText mfKey="page.new_group.description" style={styles.description} />
    <Strip contentContainerStyle={styles.columns}>
      {GROUP_TEMPLATES.map(
        ({ name }, index) =>
          index % 2 === 0 && (
            <View key={name} style={styles.column}>
              {GROUP_TEMPLATES.slice(index, index + 2).map(renderTile)}
            </View>
          ),
      )}
    </Strip>
  </View>
))

const styles = StyleSheet.create({
  section: { paddingTop: space.l, backgroundColor: color.surface },
  title: { ...typography.small, paddingHorizontal: space.l, fontWeight: 'bold', color: color.heading },
  description: { ...typography.small, paddingHorizontal: space.l, color: color.textMuted },
  columns: { gap: space.m, padding: space.l, paddingTop: space.m },
  column: { gap: space.m },
  tile: {
    ...TILE,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    paddingHorizontal: space.m,
    borderRadius: radius.card,
    backgroundColor: '#E3F4F6',
  },
  name: { ...typography.small, flex: 1, lineHeight: 16, fontWeight: 'bold' },
  plus: { position: 'absolute', right: -space.xs, bottom: -space.xs },
})
