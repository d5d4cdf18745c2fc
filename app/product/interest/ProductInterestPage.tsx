import { Component } from 'react'
import { FlatList, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { productAndChatAction } from '../../deal/productAndChatAction'
import { MFText } from '../../i18n/MFText'
import picture from '../../img/generated/img_interest.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { store } from '../../store/currentStore'
import { getOptimisticTopicByCompositeKey } from '../../store/entities/entitySelectors'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Page } from '../../ui/pages/Page'
import { Icon } from '../../ui/pictures/Icon'
import { FailedState } from '../../ui/states/FailedState'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { color, space, typography } from '../../ui/theme'
import { ProductInterestUserRow } from './ProductInterestUserRow'
import { getInterestedUserTypedIds, productInterestAction } from './productInterest'

declare module '../../navigation/routes' {
  interface RouteParams {
    ProductInterestPage: { productTypedId: TypedId<'product'> }
  }
}

type OwnProps = ScreenProps<'ProductInterestPage'>

const connector = connectTo(
  (state, { productTypedId }: OwnProps) => ({
    tolvaneUserTypedIds: getInterestedUserTypedIds(state, productTypedId),
  }),
  { productInterestAction, productAndChatAction },
)

interface State {
  request: 'running' | 'done' | 'failed'
  /** The person whose chat is being prepared. */
  awaitedTypedId: TypedId<'tolvane_user'> | null
}

class ProductInterest extends Component<OwnProps & ConnectedProps<typeof connector>, State> {
  override state: State = { request: 'running', awaitedTypedId: null }

  override componentDidMount() {
    this.load()
  }

  private load = () => {
    this.setState({ request: 'running' })
    this.props.productInterestAction.fetchProductInterestTolvaneUsers(this.props.productTypedId).then(
      () => this.setState({ request: 'done' }),
      () => this.setState({ request: 'failed' }),
    )
  }

  private ensureTopic(chat: { productTypedId: TypedId<'product'>; buyerTypedId: TypedId<'tolvane_user'> }) {
    this.setState({ awaitedTypedId: chat.buyerTypedId })
    return this.props.productAndChatAction
      .sellerEnsureTopic(chat)
      .finally(() => this.setState({ awaitedTypedId: null }))
  }

  private onPressStartChat = async (buyerTypedId: TypedId<'tolvane_user'>) => {
    const { productTypedId, navigationAction } = this.props
    const chat = { productTypedId, buyerTypedId }
    const topic =
      getOptimisticTopicByCompositeKey(store.getState(), chat).entity ?? (await this.ensureTopic(chat))
    if (topic && this.props.isInFront())
      navigationAction.push(PAGE_NAMES.ITEM_CHAT_PAGE, { productTypedId, topicTypedId: topic.id })
  }

  private onPressUser = (userTypedId: TypedId<'tolvane_user'>) =>
    this.props.navigationAction.push(PAGE_NAMES.PROFILE_PAGE, { userTypedId })

  private renderRow = ({ item }: { item: TypedId<'tolvane_user'> }) => (
    <ProductInterestUserRow
      productTypedId={this.props.productTypedId}
      tolvaneUserTypedId={item}
      isLoading={item === this.state.awaitedTypedId}
      disabled={this.state.awaitedTypedId !== null}
      onPressStartChat={this.onPressStartChat}
      onPressUser={this.onPressUser}
    />
  )

  override render() {
    const { tolvaneUserTypedIds } = this.props
    const { request } = this.state
    return (
      <Page mfKeyTitle="page.product_interest.title">
        {request === 'failed' && tolvaneUserTypedIds.length === 0 ? (
          <FailedState onRetry={this.load} />
        ) : (
          <FlatList
            data={tolvaneUserTypedIds}
            extraData={this.state}
            keyExtractor={(id) => id}
            renderItem={this.renderRow}
            ListHeaderComponent={Introduction}
            ListEmptyComponent={request === 'running' ? <SkeletonRows count={3} /> : null}
          />
        )}
      </Page>
    )
  }
}

const Introduction = () => (
  <View style={styles.introduction}>
    <Icon source={picture} />
    <MFText mfKey="page.product_interest.header" style={styles.text} />
  </View>
)

export const ProductInterestPage = connector(ProductInterest)

const styles = StyleSheet.create({
  introduction: { alignItems: 'center', gap: space.m, padding: space.xl },
  text: { ...typography.small, color: color.textMuted, textAlign: 'center' },
})
