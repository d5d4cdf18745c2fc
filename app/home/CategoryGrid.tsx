import { Image, StyleSheet, useWindowDimensions, View } from 'react-native'
import { deviceInfo } from '../../device/phone/platform'
import { MFText } from '../i18n/MFText'
import { composeKey } from '../i18n/translate'
import { searchForCategory } from '../search/searchAction'
import type { Thunk } from '../store/action'
import { type ConnectedProps, connectTo } from '../store/connect'
import { getCategories } from '../store/entities/entitySelectors'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { Touchable } from '../ui/Touchable'
import { color, ROOMY_WIDTH, radius, space } from '../ui/theme'
import { CATEGORY_LOOKS } from './categoryLooks'

const openCategory =
  (key: string): Thunk =>
  (dispatch) => {
    dispatch(searchForCategory(key))
    dispatch(tagEvent(TRACKING_EVENTS.EVENT_TRIGGERED_SEARCH))
  }

const connector = connectTo((state) => ({ categories: getCategories(state) }), {
  actions: { openCategory },
})

function Tiles({ categories, actions }: ConnectedProps<typeof connector>) {
  const { width, fontScale } = useWindowDimensions()
  const room = width / fontScale
  const isNarrow = room < ROOMY_WIDTH
  // In large type half the width has no room for the longest word.
  const isWhole = room < 300
  const share = isWhole ? '100%' : deviceInfo.isIPad ? '33%' : '50%'
  return (
    <View style={styles.grid}>
      {categories.map(({ _id, key, name }) => {
        const photo = CATEGORY_LOOKS[key]?.[2]
        return (
          <View key={_id} style={[styles.place, { width: share }]}>
            <Touchable
              hasText
              style={[styles.tile, isNarrow && !isWhole && styles.narrowTile]}
              onPress={() => actions.openCategory(key)}
            >
              {photo && <Image aria-hidden source={photo} style={styles.photo} />}
              <MFText
                mfKey={composeKey(`category.${key}`)}
                fallback={name}
                style={[styles.label, isNarrow && styles.narrowLabel]}
              />
            </Touchable>
          </View>
        )
      })}
    </View>
  )
}

/** A tile for every category, for those who reach the end of a feed. */
export const CategoryGrid = connector(Tiles)

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', padding: space.xs },
  place: { padding: space.xs },
  tile: { height: 80, borderRadius: radius.card, overflow: 'hidden', backgroundColor: color.textMuted },
  photo: { position: 'absolute', width: '100%', height: '100%' },
  label: {
    flex: 1,
    alignContent: 'center',
    verticalAlign: 'middle',
    width: '72%',
    paddingLeft: space.m,
    fontSize: 17,
    fontWeight: 'bold',
    color: color.onBrand,
  },
  narrowTile: { height: 'auto', aspectRatio: 184 / 80 },
  narrowLabel: { width: '68%', paddingLeft: space.s, fontSize: 14 },
})
