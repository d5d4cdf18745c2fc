import { StyleSheet } from 'react-native'
import { typed } from '../../../contract/values'
import { CHANNELS_WITHOUT_POSTS } from '../../feeds/mutualAid/MutualAidList'
import type { MutualAidPost } from '../../feeds/mutualAid/serializeMutualAid'
import pictureHeart from '../../img/generated/offer_help-heart.png'
import { showProductSharePanel } from '../../promotion/ProductSharePanel'
import { shareAction } from '../../sharing/shareAction'
import { store } from '../../store/currentStore'
import { Button } from '../../ui/buttons/Button'
import { DialogCard } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'

interface Props {
  mutualAid: MutualAidPost
}

/** Thanks the author of a saved post, and offers to share it. */
export function MutualAidsShareDialog({ mutualAid }: Props) {
  const onShare = () =>
    showProductSharePanel({
      // The feeds serve a post as a listing with the same typeless id.
      productTypedId: typed('product', mutualAid._id),
      shareEventType: 'mutual_aid',
      excludeShareChannels: CHANNELS_WITHOUT_POSTS,
      onShareProduct: (channel, id) => store.dispatch(shareAction.shareMutualAid(channel, id)),
    })
  return (
    <DialogCard
      picture={pictureHeart}
      mfKeyTitle="page.mutual_aids.dialog.share.title"
      mfKeyText="page.mutual_aids.dialog.share.message"
      style={styles.card}
      onClose={TolvaneDialog.cancel}
    >
      <Button mfKey="page.mutual_aids.dialog.share.button.share" onPress={onShare} />
    </DialogCard>
  )
}

MutualAidsShareDialog.show = (props: Props) =>
  TolvaneDialog.show({ renderDialog: () => <MutualAidsShareDialog {...props} /> })

const styles = StyleSheet.create({ card: { width: 274 } })
