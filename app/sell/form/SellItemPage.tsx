import { Component, createRef } from 'react'
import { type LayoutChangeEvent, ScrollView, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import type { Subscription } from '../../../device/core/emitter'
import { PhotoPicker } from '../../../device/media/photoPicker'
import { AppState } from '../../../device/phone/appState'
import { deviceInfo } from '../../../device/phone/platform'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { Keyboard } from '../../../device/screen/keyboard'
import { isProductSold } from '../../data/records/productStatus'
import { markProductListsAsStaleForItem } from '../../feeds/lists/productListAction'
import { TeamListingList } from '../../groups/teams/TeamListingList'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { eventBus } from '../../store/eventBus'
import { ACTION_NEW_LOCATION_REQUESTED, ACTION_SESSION_LOST } from '../../store/eventNames'
import { inBackground } from '../../store/inBackground'
import { GEOLOCATION_MAX_AGE } from '../../store/vocabulary/geoConstants'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { Button } from '../../ui/buttons/Button'
import { DialogButtonRow, DialogCard } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { GuardedPage } from '../../ui/pages/GuardedPage'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { measureTop } from '../../ui/scrolling/measureTop'
import { FailedState } from '../../ui/states/FailedState'
import { SkeletonRows } from '../../ui/states/Skeleton'
import { color, space } from '../../ui/theme'
import { isBegun } from '../item/sellItem'
import { sellItemAction } from '../item/sellItemAction'
import { FocusControlGroup } from './FocusControlGroup'
import { FormRows, type Scrolling } from './FormRows'
import { FOCUS_ORDER, PRICE } from './fields'
import { MediaStrip } from './MediaStrip'
import { SendingOverlay } from './SendingOverlay'

interface FormParams {
  /** The listing to edit or, with `copyProduct`, to post a copy of. */
  productTypedId?: TypedId<'product'>
  copyProduct?: boolean
  etVia?: string
  /** Runs in place of opening the page after posting. */
  onPostedNewItem?(productTypedId: TypedId<'product'>): void
  /** The edit was opened for the sake of the listing's teams, which stand at the end. */
  scrollToTeam?: boolean
}

declare module '../../navigation/routes' {
  interface RouteParams {
    SellItemPage: FormParams
    EditProductPage: FormParams & { productTypedId: TypedId<'product'> }
  }
}

const connector = connectTo(
  ({ sellItem }) => ({
    draftId: sellItem.draftId,
    processing: sellItem.processing,
    postedProductTypedId: sellItem.postedProductTypedId,
    editSuccess: sellItem.editSuccess,
    mayBeSaved: sellItem.mayBeSaved,
    isBegun: isBegun(sellItem),
  }),
  { sellItemAction, alertAction, actions: { markProductListsAsStaleForItem } },
)

type Props = ConnectedProps<typeof connector> & Omit<ScreenProps<'SellItemPage'>, 'setRouteParam'>

interface State extends Scrolling {
  /** The rows start from what the sell item holds when they are first drawn, so they wait until it is set up. */
  phase: 'loading' | 'failed' | 'ready'
  keyboardShown: boolean
  scrollViewShouldScroll: boolean
}

const requestPosition = () =>
  eventBus.emit(ACTION_NEW_LOCATION_REQUESTED, { maximumAge: GEOLOCATION_MAX_AGE })

class SellForm extends Component<Props, State> {
  override state: State = { phase: 'loading', keyboardShown: false, scrollViewShouldScroll: true }
  private readonly focusGroup = new FocusControlGroup(FOCUS_ORDER)
  private subscriptions: Subscription[] = []
  private topOfTeams?: number
  private readonly category = createRef<View>()

  override componentDidMount() {
    if (!this.isEditProduct) this.props.sellItemAction.didSeeSellItemPage()
    this.subscriptions = [
      Keyboard.addListener('keyboardDidShow', () => this.setState({ keyboardShown: true })),
      Keyboard.addListener('keyboardWillHide', () => this.setState({ keyboardShown: false })),
      { remove: runAfterInteractions(requestPosition).cancel },
      eventBus.addListener(
        ACTION_SESSION_LOST,
        (waitFor) => this.isUnfinished && waitFor(this.props.sellItemAction.keepListing()),
      ),
      // In the background the system may end the app without a word.
      AppState.addListener(
        'change',
        (state) =>
          state === 'background' &&
          (this.isUnfinished || PhotoPicker.isOpen()) &&
          inBackground(this.props.sellItemAction.keepListing),
      ),
    ]
    this.setUp()
  }

  override componentDidUpdate(before: Props) {
    const { postedProductTypedId: posted, editSuccess, navigationAction } = this.props
    // A form that is sliding away also hears what happens to the next one's listing.
    if (!this.props.isScreenActive) return
    if (editSuccess && !before.editSuccess) navigationAction.dismissModal()
    if (!posted || before.postedProductTypedId) return
    if (this.props.onPostedNewItem) this.props.onPostedNewItem(posted)
    else navigationAction.push(PAGE_NAMES.SELL_ITEM_SUCCESS_PAGE, { productTypedId: posted })
  }

  override componentWillUnmount() {
    for (const subscription of this.subscriptions.splice(0)) subscription.remove()
  }

  private get isEditProduct() {
    return Boolean(this.props.productTypedId) && !this.props.copyProduct
  }

  private get isClosed() {
    return this.subscriptions.length === 0
  }

  /** Leaving would lose something. */
  private get isUnfinished() {
    const { isBegun, editSuccess, postedProductTypedId } = this.props
    return this.state.phase === 'ready' && isBegun && !editSuccess && !postedProductTypedId
  }

  private setUp = async () => {
    const { productTypedId, copyProduct, sellItemAction, alertAction, navigationAction } = this.props
    this.setState({ phase: 'loading' })
    const listing = productTypedId && (await sellItemAction.fetchListing(productTypedId))
    if (this.isClosed) return
    if (productTypedId && !listing) return this.setState({ phase: 'failed' })
    if (!productTypedId) sellItemAction.reset()
    else if (copyProduct) sellItemAction.cloneItem(productTypedId)
    else sellItemAction.editItem(productTypedId)
    const goesOn = !copyProduct && (await sellItemAction.takeUpKeptListing(productTypedId ?? null))
    if (listing && this.isEditProduct && isProductSold(listing)) {
      alertAction.ok({ mfKeyContent: 'page.sell_item.alert.content.sold' })
      return navigationAction.dismissModal()
    }
    this.setState({ phase: 'ready' })
    if (goesOn && !productTypedId) void sellItemAction.learnWhatIsStored()
  }

  private leave = async () => {
    const { draftId, mayBeSaved, sellItemAction, navigationAction } = this.props
    // Before the form is ready, the state holds what another form was about.
    if (this.state.phase === 'ready') {
      // The kept copy goes even if the listing may be on sale already: the next new form would open with it, and
      // overwrite that listing.
      sellItemAction.forgetKeptListing(draftId)
      if (mayBeSaved) {
        this.setState({ phase: 'loading' })
        const isPosted = await sellItemAction.learnWhatIsStored()
        if (isPosted || this.isClosed) return
      }
    }
    navigationAction.dismissModal()
  }

  private submit(skipPriceChecking: boolean) {
    const { shouldShowPriceAlert, firstMark } = this.props.sellItemAction.onDonePress({
      etVia: this.props.etVia,
      skipPriceChecking,
    })
    Keyboard.dismiss()
    if (shouldShowPriceAlert) this.askWhetherFree()
    const { scrollViewRef } = this.state
    if (firstMark === 'top') scrollViewRef?.scrollTo({ y: 0 })
    else if (firstMark && scrollViewRef)
      measureTop(this.category.current, scrollViewRef, (y) => scrollViewRef.scrollTo({ y }))
  }

  private askWhetherFree() {
    const answer = (then: () => void) => () => TolvaneDialog.dismiss().then(then)
    TolvaneDialog.show({
      renderDialog: () => (
        <DialogCard mfKeyTitle="page.sell_item.label.are_you_selling_for_free" contentStyle={styles.question}>
          <DialogButtonRow>
            <Button
              kind="secondary"
              mfKey="adverb.nope"
              onPress={answer(() => this.focusGroup.focus(PRICE))}
            />
            <Button mfKey="page.sell_item.label.yeah" onPress={answer(() => this.submit(true))} />
          </DialogButtonRow>
        </DialogCard>
      ),
    })
  }

  private onNext = () => {
    if (!this.focusGroup.focusNextFocusable()) Keyboard.dismiss()
  }

  private onScrollViewRef = (scrollViewRef: ScrollView | null) => this.setState({ scrollViewRef })

  private onTeamsLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    const isFirst = this.topOfTeams === undefined
    this.topOfTeams = nativeEvent.layout.y
    if (isFirst && this.props.scrollToTeam)
      runAfterInteractions(() => this.state.scrollViewRef?.scrollTo({ y: this.topOfTeams }))
  }

  private renderForm() {
    const { navigationAction, isScreenActive, processing } = this.props
    const { phase: _, keyboardShown, scrollViewShouldScroll, ...scrolling } = this.state
    return (
      <>
        <ScrollView
          ref={this.onScrollViewRef}
          keyboardShouldPersistTaps="handled"
          scrollEnabled={scrollViewShouldScroll}
          onLayout={({ nativeEvent }) => this.setState({ scrollViewHeight: nativeEvent.layout.height })}
          onContentSizeChange={(_width, scrollViewContentHeight) =>
            this.setState({ scrollViewContentHeight })
          }
        >
          <MediaStrip
            navigationAction={navigationAction}
            isScreenActive={isScreenActive}
            onDragChange={(isDragging) => this.setState({ scrollViewShouldScroll: !isDragging })}
          />
          <FormRows
            {...scrolling}
            navigationAction={navigationAction}
            focusGroup={this.focusGroup}
            categoryRef={this.category}
          />
          {this.isEditProduct ? this.renderTeams() : this.renderDone(processing)}
        </ScrollView>
        {this.isEditProduct && <View style={styles.bar}>{this.renderDone(processing)}</View>}
        {keyboardShown && (
          <View style={[styles.bar, styles.nextBar]}>
            <NavBarTextButton mfKey="adjective.next" tintColor={color.brandText} onPress={this.onNext} />
          </View>
        )}
      </>
    )
  }

  private renderTeams() {
    const { productTypedId, actions } = this.props
    return (
      productTypedId && (
        <TeamListingList
          productTypedId={productTypedId}
          etFrom="edit-item"
          onAddedOrRemoved={() => actions.markProductListsAsStaleForItem({ productTypedId })}
          onLayout={this.onTeamsLayout}
        />
      )
    )
  }

  private renderDone(processing: boolean) {
    return (
      <Button
        mfKey="verb.done"
        isLoading={processing}
        style={styles.done}
        onPress={() => this.submit(false)}
      />
    )
  }

  override render() {
    const { processing } = this.props
    const { phase } = this.state
    const isSending = phase === 'ready' && processing
    const title = this.isEditProduct
      ? 'edit_item'
      : deviceInfo.select({ ios: 'ios', android: 'android' } as const)
    return (
      <GuardedPage
        mfKeyTitle={`page.sell_item.title.${title}`}
        isChanged={this.isUnfinished}
        isBusy={isSending}
        onLeave={this.leave}
      >
        {phase === 'ready' && this.renderForm()}
        {phase === 'loading' && <SkeletonRows />}
        {phase === 'failed' && <FailedState onRetry={this.setUp} />}
        {isSending && <SendingOverlay />}
      </GuardedPage>
    )
  }
}

/** The form of a new listing, of a copy and of an edit. */
export const SellItemPage = connector(SellForm)

const styles = StyleSheet.create({
  done: { margin: space.l },
  bar: { borderTopWidth: 1, borderColor: color.hairline, backgroundColor: color.surface },
  nextBar: { alignItems: 'flex-end' },
  question: { gap: space.xl },
})
