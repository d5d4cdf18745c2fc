import { Component } from 'react'
import { FlatList, StyleSheet } from 'react-native'
import type { RecordOf } from '../../../contract/records'
import type { TypedId } from '../../../contract/values'
import { TopicFetcher } from '../../data/cache/chatFetchers'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import picture from '../../img/generated/img_no_chats.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { getEntity, getEntityFromTable, getEntityTable } from '../../store/entities/entitySelectors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { SelectionIcon } from '../../ui/forms/SelectionIcon'
import { EmptyState } from '../../ui/states/EmptyState'
import { FailedState } from '../../ui/states/FailedState'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'
import { PersonLine } from '../PersonLine'
import { SoldToFrame } from './SoldToFrame'
import { reportSale } from './soldTo'

const PAGE_SIZE = 20
const QUESTION = 'page.choose_topic.label.who_did_you_sell_it_to'

type OwnProps = ScreenProps<'ChooseTopicPage'>

const connector = connectTo((state, { productTypedId }: OwnProps) => ({
  isProductFree: getEntity(state, 'product', productTypedId)?.price === 0,
  users: getEntityTable(state, 'tolvane_user'),
}))

interface State {
  topics: readonly RecordOf<'topic'>[]
  paging: 'running' | 'more' | 'ended' | 'failed'
  selectedTopicTypedId: TypedId<'topic'> | null
}

class ChooseTopic extends Component<OwnProps & ConnectedProps<typeof connector>, State> {
  override state: State = { topics: [], paging: 'running', selectedTopicTypedId: null }

  override componentDidMount() {
    void this.loadPage()
  }

  private loadPage = async () => {
    const { topics: held } = this.state
    this.setState({ paging: 'running' })
    try {
      const request = { productTypedId: this.props.productTypedId, limit: PAGE_SIZE, offset: held.length }
      const page = await new TopicFetcher().fetchAllOfProducts(request)
      const topics = [...held, ...page.filter(({ id }) => !held.some((topic) => topic.id === id))]
      this.setState({ topics, paging: page.length < PAGE_SIZE ? 'ended' : 'more' })
    } catch {
      this.setState({ paging: 'failed' })
    }
  }

  private onEndReached = () => this.state.paging === 'more' && this.loadPage()

  private onNext = () => {
    const { selectedTopicTypedId } = this.state
    const { isProductFree, navigationAction, onTopicSelected } = this.props
    if (!selectedTopicTypedId) return
    if (isProductFree) reportSale(this.props, { selectedTopicTypedId, soldPrice: 0 })
    else navigationAction.push(PAGE_NAMES.INPUT_SOLD_AMOUNT_PAGE, { selectedTopicTypedId, onTopicSelected })
  }

  private renderRow = ({ item: topic }: { item: RecordOf<'topic'> }) => {
    const isChosen = topic.id === this.state.selectedTopicTypedId
    return (
      <Touchable
        hasText
        role="radio"
        aria-checked={isChosen}
        feedback="highlight"
        style={styles.row}
        onPress={() => this.setState({ selectedTopicTypedId: isChosen ? null : topic.id })}
      >
        <PersonLine user={getEntityFromTable(this.props.users, topic.product_buyer.id)} />
        <SelectionIcon selected={isChosen} />
      </Touchable>
    )
  }

  private renderEnd() {
    const { paging, topics } = this.state
    if (paging === 'failed') return <FailedState onRetry={this.loadPage} />
    if (paging !== 'ended') return <SkeletonRows count={3} />
    if (topics.length > 0) return null
    return (
      <EmptyState picture={picture} mfKeyText="page.choose_topic.label.you_do_not_any_chats_on_this_item" />
    )
  }

  override render() {
    const { topics, selectedTopicTypedId } = this.state
    return (
      <SoldToFrame
        button={{ mfKey: 'adjective.next', disabled: !selectedTopicTypedId, onPress: this.onNext }}
      >
        <MFText mfKey={QUESTION} style={styles.question} />
        <FlatList
          role="radiogroup"
          aria-label={translate(QUESTION)}
          data={topics}
          extraData={this.state}
          style={styles.list}
          renderItem={this.renderRow}
          ListFooterComponent={this.renderEnd()}
          onEndReached={this.onEndReached}
        />
      </SoldToFrame>
    )
  }
}

export const ChooseTopicPage = connector(ChooseTopic)

const styles = StyleSheet.create({
  question: { ...typography.body, textAlign: 'center', marginTop: space.s, marginBottom: space.xl },
  list: { flex: 1, borderTopWidth: 1, borderColor: color.hairline },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.l,
    borderBottomWidth: 1,
    borderColor: color.hairline,
    outlineOffset: -2,
  },
})
