import { type ReactElement, type ReactNode, useRef } from 'react'
import { FlatList, type LayoutChangeEvent, View } from 'react-native'
import { ListSectionHeader } from '../rows/ListSectionHeader'
import { contactRowHeight, InviteContactRow } from './InviteContactRow'
import type { InviteSection } from './inviteSections'

/** Tells a list where each contact lies, so that a jump through thousands draws only where it lands. */
export function useContactLayout() {
  const headerHeight = useRef(0)
  return {
    onHeaderLayout({ nativeEvent }: LayoutChangeEvent) {
      headerHeight.current = nativeEvent.layout.height
    },
    getItemLayout: (_: unknown, index: number) => ({
      index,
      length: contactRowHeight(),
      offset: headerHeight.current + index * contactRowHeight(),
    }),
  }
}

interface Props {
  section: InviteSection | undefined
  etAttrVia: string
  /** What stands above the contacts, and scrolls away with them. */
  children: ReactNode
  footer?: ReactElement
}

/** The contacts to invite. */
export function ContactList({ section, etAttrVia, children, footer }: Props) {
  const { onHeaderLayout, getItemLayout } = useContactLayout()
  return (
    <FlatList
      testID="contact-list"
      data={section?.data}
      keyExtractor={({ e164 }) => e164}
      renderItem={({ item }) => <InviteContactRow e164={item.e164} etAttrVia={etAttrVia} />}
      getItemLayout={getItemLayout}
      windowSize={5}
      keyboardShouldPersistTaps="handled"
      ListHeaderComponent={
        <View onLayout={onHeaderLayout}>
          {children}
          {section && <ListSectionHeader mfKey={section.mfKey} />}
        </View>
      }
      ListFooterComponent={footer}
    />
  )
}
