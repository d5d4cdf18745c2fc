import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import type { TypedId } from '../../../contract/values'
import { MFText } from '../../i18n/MFText'
import { formatNumber } from '../../i18n/numbers'
import { type MessageArgs, type MessageKey, textOf, translate } from '../../i18n/translate'
import iconFollowers from '../../img/generated/ic_title_followers.png'
import iconListings from '../../img/generated/ic_title_listings.png'
import iconThumbs from '../../img/generated/ic_title_thumbs.png'
import {
  PRODUCT_OWNER_PROFILE_PIC_SIZE,
  USER_PRODUCT_ROW_PRODUCT_THUMNAIL_SIZE,
} from '../../store/vocabulary/layoutSizes'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { convertUrlForImageOptimization } from '../../ui/pictures/imageSources'
import { ProfileImage } from '../../ui/pictures/ProfileImage'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'
import { DynamicItemList } from './DynamicItemList'
import { RowButton, type RowButtonKind } from './RowButton'

export interface SellingItem {
  productTypedId: TypedId<'product'>
  productName: string
  productImageUrl?: string
}

type Line = 'Title' | 'Subtitle' | 'Subsubtitle'

type Lines = Partial<
  Record<`mfKey${Line}`, MessageKey> &
    Record<`mfArgs${Line}`, MessageArgs> &
    Record<`mfPreformatted${Line}`, string>
>

interface Props extends Lines {
  /** The line below the row runs under the picture too. */
  isLastItem?: boolean
  /** For a list whose rows are all as high. */
  height?: number
  touchable?: boolean
  onPress?(): void
  showPrimaryImage?: boolean
  primaryImageSource?: { uri?: string | null }
  showPrimaryButton?: boolean
  primaryButtonType?: RowButtonKind
  primaryButtonDisabled?: boolean
  onPrimaryButtonPress?(): void
  showSellingItems?: boolean
  sellingItems?: readonly SellingItem[]
  sellingProductCount?: number
  onSellingItemPress?(item: SellingItem): void
  onSellingItemPlaceholderPress?(): void
  showStats?: boolean
  thumbCount?: number
  followerCount?: number
}

const PICTURE = 37
const BAND = 65
const THUMBNAIL = 54

const textOfLine = (props: Props, line: Line) =>
  textOf({
    mfKey: props[`mfKey${line}`],
    mfArgs: props[`mfArgs${line}`],
    preformatted: props[`mfPreformatted${line}`],
  })

function Thumbnails(props: Props) {
  const { sellingItems = [], sellingProductCount = 0 } = props
  if (sellingItems.length === 0) return null
  return (
    <DynamicItemList
      items={sellingItems}
      itemsLength={sellingProductCount}
      itemWidth={THUMBNAIL}
      itemHeight={THUMBNAIL}
      itemMarginRight={7}
      style={styles.lower}
      renderItem={(item, _, slot) => (
        <Touchable
          accessibilityLabel={item.productName}
          style={[styles.tile, slot]}
          onPress={() => props.onSellingItemPress?.(item)}
        >
          {item.productImageUrl && (
            <CustomImage
              aria-hidden
              tapToLoad={false}
              source={{
                uri: convertUrlForImageOptimization(
                  item.productImageUrl,
                  USER_PRODUCT_ROW_PRODUCT_THUMNAIL_SIZE,
                ),
              }}
              resizeMode="cover"
              style={styles.thumbnail}
            />
          )}
        </Touchable>
      )}
      renderPlaceholder={(remainingCount, slot) => (
        <Touchable
          hasText
          style={[styles.tile, slot]}
          onPress={() => props.onSellingItemPlaceholderPress?.()}
        >
          <MFText preformatted={`+${remainingCount}`} numberOfLines={1} style={styles.remaining} />
        </Touchable>
      )}
    />
  )
}

function Stats({ sellingProductCount, thumbCount, followerCount }: Props) {
  const all: [MessageKey, ImageSourcePropType, number | undefined][] = [
    ['interface.count.listings', iconListings, sellingProductCount],
    ['interface.count.thumbs_up', iconThumbs, thumbCount],
    ['interface.count.followers', iconFollowers, followerCount],
  ]
  const shown = all.filter(([, , count]) => count)
  if (shown.length === 0) return null
  return (
    <View style={[styles.lower, styles.stats, styles.untouchable]}>
      {shown.map(([mfKey, icon, COUNT = 0]) => (
        <View key={mfKey} role="img" aria-label={translate(mfKey, { COUNT })} style={styles.stat}>
          <Icon source={icon} />
          <MFText
            preformatted={formatNumber({ number: COUNT, withSuffix: true, digits: 1 })}
            style={typography.caption}
          />
        </View>
      ))}
    </View>
  )
}

/** A person in a list: somebody with an account, or a contact of the address book. */
export function UserRow(props: Props) {
  const { isLastItem, primaryButtonType, height } = props
  const numberOfLines = height ? 1 : 2
  const title = textOfLine(props, 'Title') ?? ''
  const uri = props.primaryImageSource?.uri
  return (
    <View style={[styles.row, isLastItem && styles.rule, { height }]}>
      {/* Beneath the rest and not around it, since a button may not hold other buttons. */}
      {props.touchable && (
        <Touchable
          mfKeyLabel="interface.chat.profile_of"
          mfArgsLabel={{ NAME: title }}
          feedback="highlight"
          style={styles.wholeRow}
          onPress={() => props.onPress?.()}
        />
      )}
      {props.showPrimaryImage && (
        <View style={[styles.pictureBand, styles.untouchable]}>
          <ProfileImage
            aria-hidden
            source={{ uri: uri && convertUrlForImageOptimization(uri, PRODUCT_OWNER_PROFILE_PIC_SIZE) }}
            resizeMode="cover"
            style={styles.picture}
          />
        </View>
      )}
      <View style={[styles.column, !isLastItem && styles.rule]}>
        <View style={[styles.upper, !height && styles.wrapping]}>
          <View style={[height ? styles.texts : styles.wrappingTexts, styles.untouchable]}>
            <MFText preformatted={title} numberOfLines={numberOfLines} style={styles.title} />
            {(['Subtitle', 'Subsubtitle'] as const).map((line) => {
              const text = textOfLine(props, line)
              return text ? (
                <MFText
                  key={line}
                  preformatted={text}
                  numberOfLines={numberOfLines}
                  style={typography.caption}
                />
              ) : null
            })}
          </View>
          {props.showPrimaryButton && primaryButtonType && (
            <RowButton
              kind={primaryButtonType}
              name={title}
              disabled={props.primaryButtonDisabled}
              onPress={props.onPrimaryButtonPress}
            />
          )}
        </View>
        {props.showSellingItems && <Thumbnails {...props} />}
        {props.showStats && <Stats {...props} />}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', paddingLeft: space.l, backgroundColor: color.surface },
  wholeRow: { position: 'absolute', inset: 0, outlineOffset: -2 },
  untouchable: { pointerEvents: 'none' },
  rule: { borderBottomWidth: 1, borderColor: color.hairline },
  pictureBand: { height: BAND, justifyContent: 'center', marginRight: space.m },
  picture: { width: PICTURE, height: PICTURE, borderRadius: PICTURE / 2, overflow: 'hidden' },
  column: { flex: 1, paddingRight: space.l, pointerEvents: 'box-none' },
  upper: {
    flexGrow: 1,
    minHeight: BAND,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.m,
    pointerEvents: 'box-none',
  },
  texts: { flex: 1 },
  // The button moves to a line of its own only where the texts need its place.
  wrapping: { flexWrap: 'wrap', alignContent: 'center', gap: space.s, paddingVertical: space.s },
  wrappingTexts: { maxWidth: '100%' },
  title: { ...typography.body, color: color.heading },
  lower: { marginBottom: space.m },
  tile: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 4,
    backgroundColor: color.placeholder,
  },
  thumbnail: { width: THUMBNAIL, height: THUMBNAIL, borderRadius: 4, overflow: 'hidden' },
  remaining: { ...typography.small, color: color.textMuted, fontWeight: 'bold' },
  stats: { flexDirection: 'row', gap: space.l },
  stat: { flexDirection: 'row', alignItems: 'center', gap: space.xs },
})
