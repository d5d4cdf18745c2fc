import { PureComponent, type ReactElement, type ReactNode } from 'react'
import { FlatList, type LayoutChangeEvent, type ListRenderItem, View } from 'react-native'
import { ListSectionHeader } from '../rows/ListSectionHeader'
import { CONTACT_ROW_HEIGHT, InviteContactRow } from './InviteContactRow'
import type { InviteItem, InviteSection } from './inviteSections'

interface Props {
  section: InviteSection | undefined
  etAttrVia: string
  /** What stands above the contacts, and scrolls away with them. */
  children: ReactNode
  footer?: ReactElement
}

const NOBODY: InviteItem[] = []

const keyOf = ({ e164 }: InviteItem) => e164

/** The contacts to invite. All rows are as high, so that a jump through thousands draws only where it lands. */
export class ContactList extends PureComponent<Props> {
  private headerHeight = 0

  private onHeaderLayout = ({ nativeEvent }: LayoutChangeEvent) => {
    this.headerHeight = nativeEvent.layout.height
  }

  private layoutOf = (_: unknown, index: number) => ({
    index,
    length: CONTACT_ROW_HEIGHT,
    offset: this.headerHeight + index * CONTACT_ROW_HEIGHT,
  })

  private renderRow: ListRenderItem<InviteItem> = ({ item }) => (
    <InviteContactRow e164={item.e164} etAttrVia={this.props.etAttrVia} />
  )

  override render() {
    const { section, children, footer } = this.props
    return (
      <FlatList
        testID="contact-list"
        data={section?.data ?? NOBODY}
        keyExtractor={keyOf}
        renderItem={this.renderRow}
        getItemLayout={this.layoutOf}
        windowSize={5}
        keyboardShouldPersistTaps="handled"
        ListHeaderComponent={
          <View onLayout={this.onHeaderLayout}>
            {children}
            {section && <ListSectionHeader mfKey={section.mfKey} />}
          </View>
        }
        ListFooterComponent={footer}
      />
    )
  }
}
