import { Component, createRef } from 'react'
import { StyleSheet } from 'react-native'
import type { GroupKind } from '../../../contract/groups/groups'
import { Keyboard } from '../../../device/screen/keyboard'
import { showLogin } from '../../account/gates/authGate'
import { InitialFocus } from '../../account/signIn/InitialFocus'
import { getBrowsingLocation } from '../../feeds/lists/productListState'
import picture from '../../img/generated/img_search_group_empty.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { isLoggedIn } from '../../store/currentUser'
import { delayedCall } from '../../store/delayedCall'
import { inBackground } from '../../store/inBackground'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { SearchBar } from '../../ui/forms/SearchBar'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { Page } from '../../ui/pages/Page'
import { EmptyState } from '../../ui/states/EmptyState'
import { color, space } from '../../ui/theme'
import { getFoundGroups } from '../groupOrder'
import { onChangeSearchGroupsKeyword, searchGroups } from '../state/groupLists'
import { GroupCardList } from './GroupCardList'

declare module '../../navigation/routes' {
  interface RouteParams {
    SearchGroupPage: { type: GroupKind | 'all' }
  }
}

const TYPING_PAUSE_MS = 1000
const LONGEST_KEYWORD = 500
const PLACEHOLDER = 'page.search_group.search.placeholder'

const connector = connectTo(
  (state) => ({
    groups: getFoundGroups(state),
    fetchState: state.group.searchGroupFetchState,
    isLocated: Boolean(getBrowsingLocation(state)),
    loggedIn: isLoggedIn(state),
  }),
  { actions: { onChangeSearchGroupsKeyword, searchGroups, showLogin } },
)

class SearchGroup extends Component<ConnectedProps<typeof connector> & ScreenProps<'SearchGroupPage'>> {
  private readonly searchBar = createRef<SearchBar>()

  private search = () => inBackground(() => this.props.actions.searchGroups({ type: this.props.type }))

  private readonly searchLater = delayedCall(TYPING_PAUSE_MS, this.search)

  override componentDidMount() {
    this.onChangeText('')
  }

  override componentWillUnmount() {
    this.searchLater.cancel()
  }

  private onChangeText = (keyword: string) => {
    this.props.actions.onChangeSearchGroupsKeyword(keyword)
    if (keyword) this.searchLater()
    else this.searchLater.cancel()
  }

  private onCreateGroup = () => {
    const { loggedIn, navigationAction, actions } = this.props
    Keyboard.dismiss()
    if (loggedIn) navigationAction.presentModal(PAGE_NAMES.NEW_GROUP_PAGE)
    else actions.showLogin({}, 'searchgroup:create-group')
  }

  override render() {
    const { groups, fetchState, isLocated, navigationAction } = this.props
    const nothing = (
      <EmptyState picture={picture} mfKeyText="page.search_group.list.empty">
        <Button mfKey="page.search_group.create_group.button" onPress={this.onCreateGroup} />
      </EmptyState>
    )
    return (
      <Page
        mfKeyTitle={PLACEHOLDER}
        left={null}
        center={
          <SearchBar
            ref={this.searchBar}
            mfKeyPlaceholder={PLACEHOLDER}
            mfKeyTextInputPlaceholder={PLACEHOLDER}
            value={fetchState.keyword}
            maxLength={LONGEST_KEYWORD}
            style={styles.bar}
            onChangeText={this.onChangeText}
            onSubmit={this.searchLater.flush}
          />
        }
        right={
          <NavBarTextButton mfKey="page.search_group.navbar.right" onPress={() => navigationAction.pop()} />
        }
        style={styles.ground}
      >
        <InitialFocus input={this.searchBar} />
        {fetchState.keyword && isLocated ? (
          <GroupCardList groups={groups} fetchState={fetchState} onNextPage={this.search}>
            {nothing}
          </GroupCardList>
        ) : (
          nothing
        )}
      </Page>
    )
  }
}

/** Finds groups around the browsing place by a keyword, the largest first. */
export const SearchGroupPage = connector(SearchGroup)

const styles = StyleSheet.create({
  ground: { backgroundColor: color.ground },
  bar: { flex: 1, marginLeft: space.s },
})
