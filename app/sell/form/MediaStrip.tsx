import { Component, createRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Subscription } from '../../../device/core/emitter'
import { Camera, CameraView } from '../../../device/media/camera'
import { PermissionModule } from '../../../device/phone/permissions'
import { deviceInfo } from '../../../device/phone/platform'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { translate } from '../../i18n/translate'
import deleteMark from '../../img/generated/delete_photo.png'
import playMark from '../../img/generated/ic_sell_video.png'
import addIcon from '../../img/generated/icon_add_photo.png'
import alertIcon from '../../img/generated/icon_alert.png'
import cameraIcon from '../../img/generated/icon_take_photo.png'
import type { Navigator } from '../../navigation/navigationAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { PAGE_NAMES } from '../../store/vocabulary/routeNames'
import { CustomImage } from '../../ui/pictures/CustomImage'
import { Icon } from '../../ui/pictures/Icon'
import { type DragItem, DragReorderScrollView } from '../../ui/scrolling/DragReorderScrollView'
import { Touchable } from '../../ui/Touchable'
import { color, radius, space } from '../../ui/theme'
import type { ItemAsset } from '../item/ItemAsset'
import { getMaxNumberOfProductPhotos } from '../item/sellItem'
import { sellItemAction } from '../item/sellItemAction'

const MAX_NUM_OF_TAKE_PHOTO_BUTTON = 4
const MOST_EXTRA_TILES = 6
const TILE_GAP = 11

type Tile = DragItem & ({ type: 'photo'; data: ItemAsset } | { type: 'live' | 'button' | 'extra' })

const connector = connectTo(
  ({ sellItem, device }) => ({
    itemAssets: sellItem.itemAssets,
    isMissed: sellItem.shouldShowValidationError && sellItem.itemAssets.length === 0,
    width: device.width,
    photoSize: Math.min(device.width, device.height) / 4 - space.l,
  }),
  { sellItemAction },
)

interface Props extends ConnectedProps<typeof connector> {
  navigationAction: Navigator
  /** The camera must be free for whatever page is in front. */
  isScreenActive: boolean
  onDragChange(isDragging: boolean): void
}

class Strip extends Component<Props, { shouldRenderPreview: boolean }> {
  override state = { shouldRenderPreview: false }
  private readonly scrollView = createRef<DragReorderScrollView<Tile>>()
  private cameraFailure?: Subscription

  override componentDidMount() {
    this.cameraFailure = Camera.addListener('camera_session_did_fail', () =>
      this.setState({ shouldRenderPreview: false }),
    )
    this.onDidFocus()
  }

  override componentWillUnmount() {
    this.cameraFailure?.remove()
  }

  override componentDidUpdate(before: Props) {
    const { itemAssets, isScreenActive, photoSize, width } = this.props
    if (isScreenActive !== before.isScreenActive)
      this.setState({ shouldRenderPreview: false }, this.onDidFocus)
    if (itemAssets.length === before.itemAssets.length) return
    // The first tile that adds a photo stays in view.
    this.scrollView.current?.scrollTo(
      Math.max(0, (photoSize + TILE_GAP) * (itemAssets.length + 1) - width + space.l),
    )
  }

  /** Shows the live preview if the camera is allowed already: only the camera's own page asks for that. */
  private onDidFocus = async () => {
    if (!this.props.isScreenActive || deviceInfo.isAnOldPhone) return
    await runAfterInteractions()
    const { camera } = await PermissionModule.checkIsCameraPermissionGranted()
    this.setState({
      shouldRenderPreview: camera === PermissionModule.PERMISSION_GRANTED && this.props.isScreenActive,
    })
  }

  private onAddPress = () =>
    this.props.navigationAction.push(PAGE_NAMES.TAKE_PRODUCT_PIC_PAGE, {
      isTakingFirstMedia: false,
      etVia: 'sell_page',
    })

  private onVideoPress({ videoID, videoFileURL, videoSkygearAsset }: ItemAsset) {
    const { navigationAction, sellItemAction } = this.props
    const videoUrl = videoFileURL ?? videoSkygearAsset?.url
    const clip = videoID
      ? { videoId: videoID, showEditedVideo: true, onThumbnailGenerated: sellItemAction.addVideoThumbnail }
      : videoUrl && { videoUrl }
    if (clip) navigationAction.push(PAGE_NAMES.VIDEO_PREVIEW_PAGE, clip)
  }

  private didFinishReorder = (tiles: Tile[]) =>
    this.props.sellItemAction.reorderItemAssets(
      tiles.flatMap((tile) => (tile.type === 'photo' ? [tile.data.id] : [])),
    )

  private getDragReorderScrollViewItems(): Tile[] {
    const { itemAssets } = this.props
    const empty = (length: number, typeAt: (index: number) => 'live' | 'button' | 'extra') =>
      Array.from({ length }, (_, index) => ({
        key: typeAt(index) + index,
        type: typeAt(index),
        sortable: false,
      }))
    return [
      ...itemAssets.map((data) => ({ key: data.id, type: 'photo' as const, data, sortable: true })),
      ...empty(MAX_NUM_OF_TAKE_PHOTO_BUTTON - itemAssets.length, (index) =>
        index === 0 && this.state.shouldRenderPreview ? 'live' : 'button',
      ),
      ...empty(Math.min(MOST_EXTRA_TILES, getMaxNumberOfProductPhotos() - itemAssets.length), () => 'extra'),
    ]
  }

  private renderMedium(medium: ItemAsset) {
    const { itemAssets, photoSize: side } = this.props
    const NUMBER = itemAssets.indexOf(medium) + 1
    const uri = medium.getImageURLForRendering()
    return (
      <View style={{ width: side, height: side }}>
        <View
          accessible
          role="img"
          aria-label={translate(`page.sell_item.label.${medium.hasFailed ? 'failed_' : ''}medium`, {
            NUMBER,
          })}
          style={[styles.tile, styles.picture]}
        >
          {uri && (
            <CustomImage
              fetchFromRemote
              source={{ uri }}
              resizeMode="cover"
              style={StyleSheet.absoluteFill}
            />
          )}
          {medium.hasFailed && (
            <View style={[styles.tile, styles.missed, styles.veil]}>
              <Icon source={alertIcon} />
            </View>
          )}
        </View>
        {medium.isVideo && !medium.hasFailed && (
          <Touchable
            mfKeyLabel="page.sell_item.button.play"
            style={styles.play}
            onPress={() => this.onVideoPress(medium)}
          >
            <Icon source={playMark} />
          </Touchable>
        )}
        <Touchable
          mfKeyLabel="page.sell_item.button.remove_medium"
          mfArgsLabel={{ NUMBER }}
          hitSlop={6}
          style={styles.remove}
          onPress={() => this.props.sellItemAction.deleteItemAsset(medium)}
        >
          <Icon source={deleteMark} />
        </Touchable>
      </View>
    )
  }

  private renderItem = (tile: Tile) => {
    if (tile.type === 'photo') return this.renderMedium(tile.data)
    const { photoSize: side, isMissed } = this.props
    const isMarked = isMissed && tile.type === 'button'
    const tintColor = tile.type === 'live' ? color.onBrand : isMarked ? color.danger : undefined
    return (
      <Touchable
        mfKeyLabel="page.sell_item.button.add_photo"
        style={{ width: side, height: side }}
        onPress={this.onAddPress}
      >
        <View
          style={[
            styles.tile,
            tile.type === 'extra' ? styles.extra : styles.empty,
            isMarked && styles.missed,
          ]}
        >
          {tile.type === 'live' && <CameraView backCamera style={StyleSheet.absoluteFill} />}
          <Icon
            source={tile.type === 'extra' ? addIcon : cameraIcon}
            tintColor={tintColor}
            style={styles.sign}
          />
        </View>
      </Touchable>
    )
  }

  override render() {
    const { photoSize, onDragChange } = this.props
    return (
      <DragReorderScrollView
        ref={this.scrollView}
        items={this.getDragReorderScrollViewItems()}
        itemWidth={photoSize + TILE_GAP}
        renderItem={this.renderItem}
        contentContainerStyle={styles.strip}
        didFinishReorder={this.didFinishReorder}
        didStartDragging={() => onDragChange(true)}
        didEndDragging={() => onDragChange(false)}
      />
    )
  }
}

/** The listing's photos and videos in their order, and the tiles that add more. */
export const MediaStrip = connector(Strip)

const styles = StyleSheet.create({
  strip: { paddingLeft: space.l, paddingTop: space.l, paddingBottom: space.s },
  tile: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: radius.control,
  },
  // Out of a finger's reach, or a browser would drag the picture and offer to save it.
  picture: { backgroundColor: color.placeholder, pointerEvents: 'none' },
  empty: { backgroundColor: color.placeholder },
  extra: { borderWidth: 1, borderStyle: 'dashed', borderColor: color.border },
  missed: { borderWidth: 1, borderColor: color.danger, backgroundColor: color.brandSoft },
  veil: { opacity: 0.85 },
  sign: { position: 'relative' },
  play: { margin: 'auto' },
  remove: { position: 'absolute', top: -space.s, right: -space.s },
})
