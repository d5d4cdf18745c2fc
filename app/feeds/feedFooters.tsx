import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { MFText } from '../i18n/MFText'
import type { MessageKey } from '../i18n/translate'
import pictureStreet from '../img/generated/feed_bottom.png'
import pictureSunrise from '../img/generated/tolvane-feed-welcoming.png'
import { InviteFriendsWidget } from '../people/contacts/InviteFriendsWidget'
import { store } from '../store/currentStore'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { Button } from '../ui/buttons/Button'
import { Icon } from '../ui/pictures/Icon'
import { EmptyState } from '../ui/states/EmptyState'
import { color, space, typography } from '../ui/theme'
import { cellAction } from './cellAction'
import type { SectionFacts } from './ProductList'

// What feeds put around their sections and at their end.

export const FeedNote = ({ mfKey }: { mfKey: MessageKey }) => <MFText mfKey={mfKey} style={styles.note} />

type FooterTextProps = Pick<SectionFacts, 'empty' | 'endReached' | 'isRefreshing'> & {
  emptyMfKey: MessageKey
  nonEmptyMfKey: MessageKey
}

export function SectionFooterText({
  empty,
  endReached,
  isRefreshing,
  emptyMfKey,
  nonEmptyMfKey,
}: FooterTextProps) {
  if (isRefreshing || !endReached) return null
  return <FeedNote mfKey={empty ? emptyMfKey : nonEmptyMfKey} />
}

export const GenericSection0Footer = (facts: SectionFacts) => (
  <SectionFooterText
    {...facts}
    emptyMfKey="view.productlist.generic.section0.footer.title.empty"
    nonEmptyMfKey="view.productlist.generic.section0.footer.title.nonempty"
  />
)

export function GenericSection1Header({ empty, isRefreshing, fetched }: SectionFacts) {
  if (isRefreshing || !fetched || empty) return null
  return (
    <MFText role="heading" mfKey="view.productlist.generic.section1.header.title" style={styles.heading} />
  )
}

const sell = () => store.dispatch(cellAction.startSelling('sunrise:sell', 'feed_footer'))

/** The end of a feed, and all of an empty one: an invitation to sell, and to bring friends. */
export function FeedFooter({ etAttributeVia }: { etAttributeVia: string }) {
  useEffect(() => {
    store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_SHOWN_EMPTY_FEED_SCREEN))
  }, [])
  return (
    <>
      <EmptyState
        picture={pictureSunrise}
        mfKeyText="page.item_feed.label.early_morning"
        style={styles.prompt}
      >
        <Button mfKey="page.item_feed.label.sell_now" onPress={sell} />
      </EmptyState>
      <InviteFriendsWidget etAttributeVia={etAttributeVia} />
      <FeedBottomImage />
    </>
  )
}

export const renderGenericHeader = (facts: SectionFacts) =>
  facts.section === 1 && <GenericSection1Header {...facts} />

const genericFooter = (etAttributeVia: string) => (facts: SectionFacts) =>
  facts.section === 0 ? (
    <GenericSection0Footer {...facts} />
  ) : (
    facts.endReached && <FeedFooter etAttributeVia={etAttributeVia} />
  )

export const renderHomeFooter = genericFooter('feed')
export const renderFreeFooter = genericFooter('free')
export const renderFriendsFooter = genericFooter('tolvane friends')

/** The street that a feed ends on. */
export const FeedBottomImage = () => <Icon source={pictureStreet} style={styles.street} />

const styles = StyleSheet.create({
  note: { ...typography.small, color: color.textMuted, textAlign: 'center', padding: space.m },
  heading: { ...typography.body, fontWeight: 'bold', textAlign: 'center', padding: space.m },
  prompt: { paddingHorizontal: space.l },
  street: { alignSelf: 'center', marginVertical: space.l },
})
