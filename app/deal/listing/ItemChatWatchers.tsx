import { Component } from 'react'
import type { RecordOf } from '../../../contract/records'
import { TolvaneApplication } from '../../../device/phone/application'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { firstNameOf } from '../../people/names'
import { alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import type { ItemChatAll } from '../../store/entities/entityActions'
import { productAndChatAction } from '../productAndChatAction'
import type { ChatAddress } from './productAndChat'
import type { ProductAndChatProps } from './withProductAndChatLogic'

/** Asks, once, for an update of the app when the deal has reached a state that this version does not know. */
class CheckTopicState extends Component<{ hasTopic: boolean; topicState: string }> {
  private didPromptUnknownStateAlert = false

  override componentDidUpdate() {
    if (!this.props.hasTopic || this.props.topicState || this.didPromptUnknownStateAlert) return
    this.didPromptUnknownStateAlert = true
    const question = alertAction.two({
      mfKeyContent: 'page.chat.label.unknown_state_warning',
      positive: { mfKey: 'verb.update', callback: TolvaneApplication.goToStore },
      negative: { mfKey: 'verb.cancel' },
    })
    void runAfterInteractions(() => store.dispatch(question))
  }

  override render() {
    return null
  }
}

interface FetchProps extends ChatAddress {
  skipEnsureTopic: boolean
  onProductDataArrived(fetched?: ItemChatAll): void
  onProductDataFailed(): void
}

/** Fetches the listing with all that belongs to it, once. */
class FetchItemChat extends Component<FetchProps> {
  private waiting?: { cancel(): void }

  override componentDidMount() {
    this.waiting = runAfterInteractions(() => {
      const { onProductDataArrived, onProductDataFailed, ...request } = this.props
      return store
        .dispatch(productAndChatAction.fetchAll(request))
        .then(onProductDataArrived, onProductDataFailed)
    })
  }

  override componentWillUnmount() {
    this.waiting?.cancel()
  }

  override render() {
    return null
  }
}

/** Tells at the opening that the other side's account is gone. */
class UserDisableAlert extends Component<{ tolvaneUser: RecordOf<'tolvane_user'> | null }> {
  override componentDidMount() {
    const { tolvaneUser } = this.props
    if (!tolvaneUser?.disabled && !tolvaneUser?.is_shutdown) return
    store.dispatch(
      alertAction.ok({
        mfKeyTitle: 'page.profile.alert.title.user_removed',
        mfKeyContent: 'page.profile.alert.content.user_removed',
        mfArgsContent: { NAME: firstNameOf(tolvaneUser) },
      }),
    )
  }

  override render() {
    return null
  }
}

interface Props {
  logic: ProductAndChatProps
  /** The page is about to make the chat itself, by a message or an offer. */
  skipEnsureTopic?: boolean
}

/** What the listing's page and its chat both keep an eye on. Draws nothing. */
export function ItemChatWatchers({ logic, skipEnsureTopic = false }: Props) {
  return (
    <>
      <CheckTopicState hasTopic={logic.topic !== null} topicState={logic.derivedTopicState} />
      <FetchItemChat
        productTypedId={logic.productTypedId}
        topicTypedId={logic.topicTypedId}
        skipEnsureTopic={skipEnsureTopic}
        onProductDataArrived={logic.onProductDataArrived}
        onProductDataFailed={logic.onProductDataFailed}
      />
      {logic.myRole !== 'seller' && <UserDisableAlert tolvaneUser={logic.them} />}
    </>
  )
}
