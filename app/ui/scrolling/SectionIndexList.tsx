import { type ReactElement, useMemo, useRef } from 'react'
import {
  FlatList,
  ScrollView,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native'
import { MFText } from '../../i18n/MFText'
import { FixedSizeText } from '../FixedSizeText'
import { Touchable } from '../Touchable'
import { color, growingWithType, space, typography } from '../theme'

const HEADER_HEIGHT = 22.5
/** The least that a finger or an unsteady mouse still hits. */
const INDEX_SIDE = 24
const ROWS_PER_BATCH = 300

export interface IndexedSection<Item> {
  title: string
  data: readonly Item[]
}

interface Props<Item> {
  sections: readonly IndexedSection<Item>[]
  renderItem: (item: Item) => ReactElement | null
  keyExtractor: (item: Item) => string
  /** All rows are equally high, so that the index can jump to those that are not drawn yet. */
  rowHeight: number
  showIndex?: boolean
  /** Whatever else the rows show. */
  extraData?: unknown
  style?: StyleProp<ViewStyle>
}

type Line<Item> = { offset: number; length: number } & ({ title: string } | { item: Item })

/** Headers and rows in one list, each with its place. */
function layOut<Item>(sections: readonly IndexedSection<Item>[], rowHeight: number) {
  const lines: Line<Item>[] = []
  const headers: { title: string; index: number; offset: number }[] = []
  const headerHeight = growingWithType(HEADER_HEIGHT)
  let offset = 0
  for (const { title, data } of sections) {
    headers.push({ title, index: lines.length, offset })
    lines.push({ title, offset, length: headerHeight })
    offset += headerHeight
    for (const item of data) {
      lines.push({ item, offset, length: rowHeight })
      offset += rowHeight
    }
  }
  return { lines, headers }
}

/** A list in lettered sections, with the letters at its side to jump to them. */
export function SectionIndexList<Item>({
  sections,
  renderItem,
  keyExtractor,
  rowHeight,
  showIndex = true,
  extraData,
  style,
}: Props<Item>) {
  const list = useRef<FlatList<Line<Item>>>(null)
  const { lines, headers } = useMemo(() => layOut(sections, rowHeight), [sections, rowHeight])
  const screenHeight = useWindowDimensions().height

  const renderLine = ({ item: line }: { item: Line<Item> }) =>
    'item' in line ? (
      <View style={{ height: line.length }}>{renderItem(line.item)}</View>
    ) : (
      <View style={[styles.header, { height: line.length }]}>
        <MFText role="heading" preformatted={line.title} style={styles.headerText} />
      </View>
    )

  return (
    <View style={[styles.frame, style]}>
      <FlatList
        ref={list}
        data={lines}
        extraData={extraData}
        renderItem={renderLine}
        keyExtractor={(line) => ('item' in line ? `row:${keyExtractor(line.item)}` : `header:${line.title}`)}
        getItemLayout={(_, index) => ({
          index,
          offset: lines[index]?.offset ?? 0,
          length: lines[index]?.length ?? 0,
        })}
        stickyHeaderIndices={headers.map(({ index }) => index)}
        initialNumToRender={Math.ceil(screenHeight / rowHeight)}
        maxToRenderPerBatch={ROWS_PER_BATCH}
        keyboardShouldPersistTaps="always"
        showsVerticalScrollIndicator={!showIndex}
        style={styles.list}
      />
      {showIndex && (
        <ScrollView
          showsVerticalScrollIndicator={false}
          style={styles.index}
          contentContainerStyle={styles.letters}
        >
          {headers.map(({ title, offset }) => (
            <Touchable
              key={title}
              mfKeyLabel="interface.jump_to_section"
              mfArgsLabel={{ TITLE: title }}
              feedback="highlight"
              style={styles.letter}
              onPress={() => list.current?.scrollToOffset({ offset, animated: false })}
            >
              <FixedSizeText style={styles.letterText}>{title}</FixedSizeText>
            </Touchable>
          ))}
        </ScrollView>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { flex: 1, flexDirection: 'row', backgroundColor: color.surface },
  list: { flex: 1 },
  header: {
    justifyContent: 'center',
    paddingHorizontal: space.l,
    backgroundColor: color.placeholder,
  },
  headerText: { ...typography.caption, color: color.heading, fontWeight: 'bold' },
  index: { flexGrow: 0, width: INDEX_SIDE },
  letters: { flexGrow: 1, justifyContent: 'center' },
  letter: {
    height: INDEX_SIDE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: INDEX_SIDE / 2,
  },
  letterText: { fontSize: 12, fontWeight: 'bold', color: color.brand },
})
