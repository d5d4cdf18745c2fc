import { Component, createRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { captureView } from '../../../device/media/viewSnapshot'
import { OfferTiles } from '../../feeds/mutualAid/OfferTiles'
import type { HelpWith } from '../../feeds/mutualAid/serializeMutualAid'
import pictureLogo from '../../img/generated/logo.png'
import { Icon } from '../../ui/pictures/Icon'
import { color, radius, space } from '../../ui/theme'
import { FactRow, HelpWithBlock } from './offerRows'

const POST_SIZE = { width: 397, height: 344 }
const SHARE_SIZE = { width: 754, height: 396 }

/** The picture for the feeds and the wider one for sharing, laid out just beside the screen. */
export class OfferPictures extends Component<{ name?: string; place: string; helpWith: HelpWith }> {
  private readonly post = createRef<View>()
  private readonly share = createRef<View>()

  async capture() {
    return {
      screenshotUri: (await captureView(this.post, POST_SIZE)).url,
      screenshotShareUri: (await captureView(this.share, SHARE_SIZE)).url,
    }
  }

  override render() {
    const { name, place, helpWith } = this.props
    return (
      <View aria-hidden style={styles.screen}>
        <View ref={this.post} collapsable={false} style={[styles.picture, POST_SIZE]}>
          <OfferTiles helpWith={helpWith} />
        </View>
        <View ref={this.share} collapsable={false} style={[styles.picture, SHARE_SIZE]}>
          <View style={styles.card}>
            <FactRow isPicture mfKey="page.mutual_aids.label.name" value={name} />
            <FactRow isPicture mfKey="page.mutual_aids.label.location__viewshot" value={place} />
            <HelpWithBlock helpWith={helpWith} />
          </View>
          <Icon source={pictureLogo} size={36} style={styles.logo} />
        </View>
      </View>
    )
  }
}

const styles = StyleSheet.create({
  screen: { position: 'absolute', inset: 0, overflow: 'hidden', pointerEvents: 'none' },
  picture: {
    position: 'absolute',
    left: '100%',
    marginLeft: 5,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s,
    backgroundColor: color.brandSoft,
  },
  card: {
    width: 367,
    height: 360,
    justifyContent: 'center',
    paddingHorizontal: space.l,
    paddingBottom: space.s,
    borderRadius: radius.card,
    // A browser's snapshot smears a real shadow over a rounded card.
    borderWidth: 1.5,
    borderColor: '#F3DEDD',
    backgroundColor: color.surface,
  },
  logo: { position: 'absolute', right: 20, bottom: 20 },
})
