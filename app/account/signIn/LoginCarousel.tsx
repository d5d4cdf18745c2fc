import { useEffect, useRef, useState } from 'react'
import { type ImageSourcePropType, StyleSheet, View } from 'react-native'
import { VideoPlayer, type VideoPlayerHandle } from '../../../device/media/video'
import { deviceInfo } from '../../../device/phone/platform'
import { useMayMove } from '../../../device/screen/motion'
import { MFText } from '../../i18n/MFText'
import type { MessageKey } from '../../i18n/translate'
import bargainsClip from '../../img/clips/discover_bargains.mp4'
import sellClip from '../../img/clips/easiest_way_to_sell.mp4'
import localClip from '../../img/clips/everything_local.mp4'
import trustClip from '../../img/clips/trust_save_free.mp4'
import bargainsPicture from '../../img/generated/img_login_discover_bargains.png'
import sellPicture from '../../img/generated/img_login_easiest_way_to_sell.png'
import localPicture from '../../img/generated/img_login_everything_local.png'
import searchAlertPicture from '../../img/generated/img_login_search_alert.png'
import trustPicture from '../../img/generated/img_login_trust_save_free.png'
import { DIALOG_TITLE_ID } from '../../ui/dialogs/TolvaneDialog'
import { Icon } from '../../ui/pictures/Icon'
import { PageIndicator } from '../../ui/scrolling/PageIndicator'
import { ScrollViewPager } from '../../ui/scrolling/ScrollViewPager'
import { color, growingWithType, space, typography } from '../../ui/theme'
import type { LoginDialogOptions } from '../gates/authGate'

interface Slide {
  /** The start that the keys of the slide's title and introduction share. */
  texts: TextsOf<MessageKey>
  /** The slide's picture. With a clip it is that clip's first frame, shown until the clip has loaded. */
  picture: ImageSourcePropType
  clip?: typeof trustClip
  playsOnce?: boolean
}

type TextsOf<Key> = Key extends `${infer Start extends `page.login_${string}`}.intro` ? Start : never

const SEARCH_ALERT: Slide = { texts: 'page.login_dialog.search_alert', picture: searchAlertPicture }
const TRUST: Slide = {
  texts: 'page.login_dialog.slide1',
  picture: trustPicture,
  clip: trustClip,
  playsOnce: true,
}
const LOCAL: Slide = { texts: 'page.login_carousel.slide2', picture: localPicture, clip: localClip }
const SELL: Slide = { texts: 'page.login_carousel.slide3', picture: sellPicture, clip: sellClip }
const BARGAINS: Slide = { texts: 'page.login_carousel.slide4', picture: bargainsPicture, clip: bargainsClip }

type Occasion = Pick<LoginDialogOptions, 'showSearchAlertSlide' | 'fromMutualAid'>

function slidesFor({ showSearchAlertSlide, fromMutualAid }: Occasion): Slide[] {
  if (fromMutualAid) return [TRUST, LOCAL]
  return [...(showSearchAlertSlide ? [SEARCH_ALERT] : []), TRUST, SELL, BARGAINS, LOCAL]
}

function SlideMedium({ picture, clip, playsOnce, isShown }: Slide & { isShown: boolean }) {
  const player = useRef<VideoPlayerHandle>(null)
  const [isLoaded, setLoaded] = useState(false)
  const mayMove = useMayMove()
  useEffect(() => {
    if (playsOnce && !isShown) player.current?.seek(0)
  }, [playsOnce, isShown])
  return (
    <View aria-hidden style={styles.medium}>
      {!isLoaded && <Icon source={picture} style={styles.whole} />}
      {clip !== undefined && mayMove && (
        <VideoPlayer
          ref={player}
          source={clip}
          muted
          repeat={!playsOnce}
          paused={!isShown}
          resizeMode="contain"
          style={[StyleSheet.absoluteFill, !isLoaded && styles.unseen]}
          onLoad={() => setLoaded(true)}
        />
      )}
    </View>
  )
}

function renderSlide(slide: Slide, isShown: boolean) {
  const { texts } = slide
  return (
    <View style={styles.slide}>
      <MFText
        id={isShown ? DIALOG_TITLE_ID : undefined}
        role="heading"
        mfKey={`${texts}.title`}
        style={styles.title}
      />
      <MFText mfKey={`${texts}.intro`} style={styles.intro} />
      <SlideMedium {...slide} isShown={isShown} />
    </View>
  )
}

/** The reasons to join, to swipe through. */
export function LoginCarousel(occasion: Occasion) {
  const [currentPage, setCurrentPage] = useState(0)
  const slides = slidesFor(occasion)
  return (
    <View style={styles.carousel}>
      <ScrollViewPager
        numberOfPages={slides.length}
        renderPage={({ page, position }) => slides[page] && renderSlide(slides[page], page === position)}
        onPageSelected={setCurrentPage}
        style={{ height: growingWithType(deviceInfo.isSmallScreen ? 200 : 240) }}
      />
      <PageIndicator
        pageCount={slides.length}
        currentPage={currentPage}
        dotSize={7}
        dotSpace={9}
        activeColor={color.heading}
        inactiveColor={color.border}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  // Slides pass from edge to edge of the card.
  carousel: { gap: space.s, marginHorizontal: -space.l, marginBottom: space.xs },
  slide: { flex: 1, alignItems: 'center', gap: space.xs, paddingHorizontal: space.xxl },
  // Clear of the card's cross.
  title: { ...typography.title, marginHorizontal: space.m, textAlign: 'center' },
  intro: { ...typography.small, color: color.textMuted, textAlign: 'center', minHeight: 40 },
  medium: { flex: 1, width: '100%', pointerEvents: 'none' },
  whole: { flex: 1, width: '100%' },
  unseen: { opacity: 0 },
})
