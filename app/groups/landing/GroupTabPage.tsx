import type { ScreenProps } from '../../navigation/screenProps'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { InviteNavBarButton, SearchBarButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { color } from '../../ui/theme'
import { GroupLandingList } from './GroupLandingList'

declare module '../../navigation/routes' {
  interface RouteParams {
    GroupTabPage: { isMineFirst?: boolean }
  }
}

/** Where people meet groups. */
export const GroupTabPage = ({ navigationAction, isMineFirst }: ScreenProps<'GroupTabPage'>) => (
  <Page
    mfKeyTitle="page.feed.landing.group"
    center={
      <SearchBarButton
        mfKey="page.group_landing.search_groups"
        onPress={() => navigationAction.push(PAGE_NAMES.SEARCH_GROUP_PAGE, { type: 'all' })}
      />
    }
    right={<InviteNavBarButton onPress={() => navigationAction.push(PAGE_NAMES.BUILD_TAB_PAGE)} />}
    style={{ backgroundColor: color.ground }}
  >
    <GroupLandingList isMineFirst={isMineFirst} />
  </Page>
)
