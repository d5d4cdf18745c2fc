import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { GroupKind } from '../../../contract/groups/groups'
import { Layer } from '../../../device/screen/layer'
import picture from '../../img/generated/img_no_popular_group.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { SearchBarButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { TabStrip } from '../../ui/pages/TabStrip'
import { EmptyState } from '../../ui/states/EmptyState'
import { color, space } from '../../ui/theme'
import { fetchGroupsAround, useGroupsAround } from '../groupsAround'
import { GroupCardList } from './GroupCardList'

export const TAB_TYPE_POPULAR = 'popular'
export const TAB_TYPE_NEABY_NORMAL = 'nearby_normal'
export const TAB_TYPE_NEABY_SCHOOL = 'nearby_school'
export const TAB_TYPE_NEABY_UNIVERSITY = 'nearby_university'

const TABS = {
  [TAB_TYPE_POPULAR]: { list: 'popular', title: 'popular_groups', etAttrFrom: 'popular-groups' },
  [TAB_TYPE_NEABY_NORMAL]: { list: 'normal', title: 'nearby_groups', etAttrFrom: 'popular-groups' },
  [TAB_TYPE_NEABY_SCHOOL]: { list: 'school', title: 'nearby_schools', etAttrFrom: 'school-groups' },
  [TAB_TYPE_NEABY_UNIVERSITY]: {
    list: 'university',
    title: 'nearby_universities',
    etAttrFrom: 'university-groups',
  },
} as const satisfies Record<typeof TAB_TYPE_POPULAR | `nearby_${GroupKind}`, object>

export type DiscoverTab = keyof typeof TABS

declare module '../../navigation/routes' {
  interface RouteParams {
    DiscoverGroupsPage: { tabs: readonly { key: DiscoverTab }[]; initialIndex?: number }
  }
}

type Props = ScreenProps<'DiscoverGroupsPage'>

function TabPage({ tab, navigationAction }: { tab: DiscoverTab } & Pick<Props, 'navigationAction'>) {
  const { list, etAttrFrom } = TABS[tab]
  const onSearch = () =>
    navigationAction.push(PAGE_NAMES.SEARCH_GROUP_PAGE, { type: list === 'popular' ? 'normal' : list })
  return (
    <GroupCardList
      {...useGroupsAround(list)}
      etAttrFrom={etAttrFrom}
      header={
        <View style={styles.search}>
          <SearchBarButton
            mfKey="page.discover_groups.search_button.text"
            barStyle={styles.searchBar}
            onPress={onSearch}
          />
        </View>
      }
      onNextPage={() => fetchGroupsAround(list)}
    >
      <EmptyState picture={picture} mfKeyText="page.group_landing.no_popular_groups" />
    </GroupCardList>
  )
}

/** The whole lists behind the landing's strips. All tabs stay drawn, so that each keeps its place. */
export function DiscoverGroupsPage({ tabs, initialIndex = 0, navigationAction }: Props) {
  const keys = tabs.map(({ key }) => key)
  const [selected, select] = useState(keys[initialIndex] ?? TAB_TYPE_POPULAR)
  return (
    <Page mfKeyTitle="page.discover_groups.title">
      <TabStrip<DiscoverTab>
        hasSmallText
        tabs={keys}
        selected={selected}
        labelOf={(tab) => `page.discover_groups.tab.${TABS[tab].title}.title`}
        onSelect={select}
      />
      <View style={styles.pages}>
        {keys.map((tab) => (
          <View key={tab} style={[StyleSheet.absoluteFill, tab !== selected && styles.hidden]}>
            <Layer inactive={tab !== selected}>
              <TabPage tab={tab} navigationAction={navigationAction} />
            </Layer>
          </View>
        ))}
      </View>
    </Page>
  )
}

const styles = StyleSheet.create({
  pages: { flex: 1, backgroundColor: color.ground },
  hidden: { opacity: 0, pointerEvents: 'none' },
  search: { flexDirection: 'row', marginTop: -space.xs, marginHorizontal: space.s, marginBottom: space.s },
  searchBar: { borderWidth: 1, borderColor: color.border, backgroundColor: color.surface },
})
