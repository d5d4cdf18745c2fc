import { Image, StyleSheet } from 'react-native'
import { MFText } from '../i18n/MFText'
import pictureBanner from '../img/generated/uk-banner.png'
import pictureHeader from '../img/generated/uk-banner-dialog-header.png'
import type { RootState } from '../store/currentStore'
import { DialogCard } from '../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { Touchable } from '../ui/Touchable'
import { typography } from '../ui/theme'

const PARAGRAPHS = ([0, 1, 2, 3, 4, 5, 6] as const).map(
  (number) => `dialog.uk_banner.paragraph${number}` as const,
)
const LABEL = 'page.feed.landing.uk_banner'

export const showsUKBanner = ({ app }: RootState): boolean =>
  Boolean(app.isNHSBannerActive) && (app.countryCodeByGPS || app.countryCode) === 'GB'

const renderDialog = () => (
  <DialogCard
    picture={pictureHeader}
    style={styles.card}
    contentStyle={styles.content}
    cornerStyle={styles.close}
    onClose={TolvaneDialog.cancel}
  >
    {PARAGRAPHS.map((mfKey) => (
      <MFText key={mfKey} mfKey={mfKey} style={typography.caption} />
    ))}
  </DialogCard>
)

export const UKBannerDialog = { show: () => void TolvaneDialog.show({ renderDialog, mfKeyLabel: LABEL }) }

export const UKBanner = () => (
  <Touchable mfKeyLabel={LABEL} style={styles.banner} onPress={UKBannerDialog.show}>
    <Image aria-hidden source={pictureBanner} style={styles.picture} />
  </Touchable>
)

const styles = StyleSheet.create({
  card: { width: 260, overflow: 'hidden' },
  content: { paddingTop: 0 },
  close: { top: 0, right: 0, left: 'auto' },
  banner: { aspectRatio: 125 / 41 },
  picture: { position: 'absolute', width: '100%', height: '100%' },
})
