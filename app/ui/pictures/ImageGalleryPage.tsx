/*
 * Pages through pictures in one of two frames: a modal with its own translucent bars laid over
 * them, or a pushed page with a send button. The pager reports the selected page, and
 * `currentPage` then decides the count, the name, the time and which picture is shared or sent. A
 * tap on a picture starts one fade, whose value drives the modal's bars directly and the page dots
 * inversely. Once a fade-out has ended, the modal unmounts its bars.
 */
import { Component, type ReactNode } from 'react'
import { Animated, type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { NativeShareModule } from '../../../device/outside/share'
import { deviceInfo } from '../../../device/phone/platform'
import { SafeArea, setStatusBar, useInsets } from '../../../device/screen/screen'
import { pictureOnDevice } from '../../data/road/pictureOnDevice'
import { MFText } from '../../i18n/MFText'
import { timeHelper } from '../../i18n/timeHelper'
import { type MessageKey, translate } from '../../i18n/translate'
import iconSend from '../../img/generated/btn_send_white.png'
import iconShare from '../../img/generated/icon_share.png'
import iconClose from '../../img/generated/profile-cancel.png'
import type { ScreenProps } from '../../navigation/screenProps'
import { NATIVE_DRIVER } from '../animation'
import { IconButton } from '../buttons/IconButton'
import { FixedSizeText } from '../FixedSizeText'
import { NavBarTextButton } from '../pages/NavBarButton'
import { navBarMetrics } from '../pages/navBarMetrics'
import { Page } from '../pages/Page'
import { UnseenHeading } from '../pages/ScreenHeading'
import { PageIndicator } from '../scrolling/PageIndicator'
import { ScrollViewPager } from '../scrolling/ScrollViewPager'
import { color, space, TOUCH_TARGET, typography } from '../theme'
import { uriOf, ZoomableImage } from './ZoomableImage'

declare module '../../navigation/routes' {
  interface RouteParams {
    ImageGalleryPage: {
      images: readonly ImageSourcePropType[]
      /**
       * Counted from 0; the first picture if left out.
       */
      initialPage?: number
      /** A modal is for looking; pushed, the page previews a picture that is about to be sent. */
      isModal?: boolean
      shouldShowPageCount?: boolean
      /** Shown under the picture of the same index, in a modal. */
      names?: readonly string[]
      times?: readonly (Date | undefined)[]
      /** Runs in place of leaving. */
      onLeftButtonPress?(): void
      /** The send button of the preview. */
      onRightButtonPress?(image: ImageSourcePropType): void
      /**
       * The text button appears only when both this label and its handler are given.
       */
      mfKeyBottomRightButton?: MessageKey
      onBottomRightButtonPress?(): void
    }
  }
}

const FADE_MS = 200

interface State {
  currentPage: number
  /** True once the bars have faded out; bars that are gone take no touch and no focus. */
  areBarsGone: boolean
}

/** Pictures on black, one to a page. A tap on one hides the bars and brings them back. */
export class ImageGalleryPage extends Component<ScreenProps<'ImageGalleryPage'>, State> {
  override state: State = { currentPage: this.props.initialPage ?? 0, areBarsGone: false }
  /**
   * What the last tap asked for, flipped at once, while `areBarsGone` follows only when the fade
   * is over. Rendering does not read it, so it stays out of the state.
   */
  private hideTopBottomBars = false
  private barOpacity = new Animated.Value(1)
  /**
   * Derived from `barOpacity`, so one animation moves both: with the bars at 0.25 the dots are at
   * 0.75, and with the bars fully shown the dots are invisible.
   */
  private dotOpacity = Animated.subtract(1, this.barOpacity)

  /**
   * Leaving out `isModal` counts as pushed, which hides the status bar; a modal keeps it, in light
   * style on the black.
   */
  override componentDidMount() {
    setStatusBar({ style: 'light', hidden: !this.props.isModal })
  }

  /**
   * Sets fixed values, not the ones that were in place before mounting.
   */
  override componentWillUnmount() {
    setStatusBar({ style: 'dark', hidden: false })
  }

  /**
   * Pages count from 0 inside and from 1 on screen, so page 2 of 5 pictures reads `3 / 5`. The
   * empty string means no title, and `render` tests for it.
   */
  private get title() {
    const { shouldShowPageCount, images } = this.props
    return shouldShowPageCount ? `${this.state.currentPage + 1} / ${images.length}` : ''
  }

  /**
   * Undefined for an empty list or a page past its end, which is why sending and sharing check
   * first.
   */
  private get image() {
    return this.props.images[this.state.currentPage]
  }

  private onPageSelected = (currentPage: number) => this.setState({ currentPage })

  private onPicturePress = () => {
    const hide = !this.hideTopBottomBars
    this.hideTopBottomBars = hide
    // Mounts the bars again before the fade starts, since a fade-in needs something to show. For a
    // fade-out they are still mounted and this changes nothing.
    this.setState({ areBarsGone: false })
    // A tap during a fade starts a new animation on the same value, which stops the earlier one.
    // That one then ends with `finished` false and leaves the state alone, so only the last tap
    // decides whether the bars go.
    Animated.timing(this.barOpacity, {
      toValue: hide ? 0 : 1,
      duration: FADE_MS,
      useNativeDriver: NATIVE_DRIVER,
    }).start(({ finished }) => finished && this.setState({ areBarsGone: hide }))
  }

  /**
   * Serves the close button of the modal as well as the `Page` of the preview. The caller's
   * handler comes first; without one, a modal is dismissed and a pushed page is popped.
   */
  private onLeave = () => {
    const { onLeftButtonPress, isModal, navigationAction } = this.props
    if (onLeftButtonPress) onLeftButtonPress()
    else if (isModal) navigationAction.dismissModal()
    else navigationAction.pop()
  }

  private onSend = () => this.image && this.props.onRightButtonPress?.(this.image)

  private renderPicture = ({ page }: { page: number }) => {
    const { images } = this.props
    const image = images[page]
    // A picture with an address is passed on as that address alone, without any size it came with.
    // One without, such as a bundled picture, goes on as it is.
    const uri = uriOf(image)
    return (
      image && (
        <ZoomableImage
          source={uri ? { uri } : image}
          accessibilityLabel={translate('interface.picture_of', { PAGE: page + 1, COUNT: images.length })}
          style={styles.fill}
          onPress={this.onPicturePress}
        />
      )
    )
  }

  /**
   * The dots appear from two pictures on. Unlike the bars they stay mounted while invisible, which
   * is harmless as their style lets touches through.
   */
  private renderPictures() {
    const { images, initialPage } = this.props
    return (
      <View style={styles.fill}>
        <ScrollViewPager
          numberOfPages={images.length}
          initialPage={initialPage}
          extraData={images}
          renderPage={this.renderPicture}
          onPageSelected={this.onPageSelected}
          style={styles.fill}
        />
        {images.length > 1 && (
          <Animated.View style={[styles.dots, { opacity: this.dotOpacity }]}>
            <PageIndicator pageCount={images.length} currentPage={this.state.currentPage} />
          </Animated.View>
        )}
      </View>
    )
  }

  /**
   * Null for a picture without an address, as sharing starts from one. The top bar shows this
   * button on Android, the bottom bar on iOS.
   */
  private renderShareButton() {
    const uri = uriOf(this.image)
    if (!uri) return null
    // The share module gets what `pictureOnDevice` resolves to, not the address itself, so sharing
    // has to wait for it.
    const share = async () => NativeShareModule.shareImage(await pictureOnDevice(uri))
    return <IconButton source={iconShare} mfKeyLabel="verb.share" feedback="fade" onPress={share} />
  }

  private renderTopBar() {
    return (
      <GalleryBar
        edge="top"
        opacity={this.barOpacity}
        left={
          <IconButton
            source={iconClose}
            mfKeyLabel="verb.close"
            feedback="fade"
            tintColor={color.onBrand}
            onPress={this.onLeave}
          />
        }
        right={deviceInfo.isAndroid && this.renderShareButton()}
      >
        <FixedSizeText style={styles.count}>{this.title}</FixedSizeText>
      </GalleryBar>
    )
  }

  /**
   * Names and times are matched to pictures by index, and either may be missing; the bar is drawn
   * all the same.
   */
  private renderBottomBar() {
    const { names, times, mfKeyBottomRightButton: mfKey, onBottomRightButtonPress: onPress } = this.props
    const time = times?.[this.state.currentPage]
    return (
      <GalleryBar
        edge="bottom"
        opacity={this.barOpacity}
        left={deviceInfo.isIOS && this.renderShareButton()}
        right={
          mfKey && onPress && <NavBarTextButton mfKey={mfKey} tintColor={color.onBrand} onPress={onPress} />
        }
      >
        <MFText preformatted={names?.[this.state.currentPage]} numberOfLines={1} style={styles.name} />
        {time && <MFText preformatted={timeHelper.format(time, 'DD/MM/YYYY, h:mmA')} style={styles.time} />}
      </GalleryBar>
    )
  }

  override render() {
    // The preview leaves its bar to `Page`, so a tap here fades only the dots. The unseen heading
    // steps in when there is no count to serve as the title.
    if (!this.props.isModal) {
      return (
        <Page
          preformattedTitle={this.title}
          titleColor={color.onBrand}
          headerStyle={styles.previewBar}
          style={styles.black}
          onLeave={this.onLeave}
          right={<IconButton source={iconSend} mfKeyLabel="verb.send" onPress={this.onSend} />}
        >
          {!this.title && <UnseenHeading mfKey="interface.pictures" />}
          {this.renderPictures()}
        </Page>
      )
    }
    const { areBarsGone } = this.state
    return (
      <SafeArea mode="bottomOnly" style={[styles.fill, styles.black]}>
        <UnseenHeading mfKey="interface.pictures" />
        {!areBarsGone && this.renderTopBar()}
        {this.renderPictures()}
        {!areBarsGone && this.renderBottomBar()}
      </SafeArea>
    )
  }
}

interface BarProps {
  edge: 'top' | 'bottom'
  opacity: Animated.Value
  left: ReactNode
  right: ReactNode
  children: ReactNode
}

/**
 * A function component of its own because `useInsets` is a hook, which the class above cannot
 * call.
 */
function GalleryBar({ edge, opacity, left, right, children }: BarProps) {
  const insets = useInsets()
  const place =
    edge === 'top' ? { top: 0, paddingTop: insets.top } : { bottom: 0, paddingBottom: insets.bottom }
  // The inset is added to the height and also set as padding, so the row keeps its full height
  // beside it. With 44 for the bar and an inset of 47, the box is 91 high and 44 remain for the
  // content.
  const height = navBarMetrics.navigationBarHeight + insets[edge]
  return (
    <Animated.View style={[styles.bar, place, { height, opacity }]}>
      <View style={styles.end}>{left}</View>
      <View style={styles.fill}>{children}</View>
      <View style={styles.end}>{right}</View>
    </Animated.View>
  )
}

/**
 * `as const` keeps `center` a literal type, which the text styles spreading this require.
 */
const onBlack = { color: color.onBrand, textAlign: 'center' } as const

const styles = StyleSheet.create({
  fill: { flex: 1 },
  black: { backgroundColor: '#000000' },
  previewBar: { backgroundColor: color.brand },
  bar: {
    position: 'absolute',
    left: 0,
    right: 0,
    zIndex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.xs,
    backgroundColor: 'rgba(0, 0, 0, 0.5)',
  },
  end: { minWidth: TOUCH_TARGET },
  count: { ...typography.body, ...onBlack },
  name: { ...typography.small, ...onBlack },
  time: { ...typography.caption, ...onBlack },
  dots: { position: 'absolute', left: 0, right: 0, bottom: 20, pointerEvents: 'none' },
})
