import { StyleSheet, View } from 'react-native'
import { TolvaneApplication } from '../../device/phone/application'
import { platform } from '../../device/phone/platform'
import { Keyboard } from '../../device/screen/keyboard'
import { incrementRatingDialogDisplayedCount } from '../account/me/userCounters'
import appIcon from '../img/generated/app_icon.png'
import { store } from '../store/currentStore'
import { isRegistered } from '../store/currentUser'
import { inBackground } from '../store/inBackground'
import { tagEvent } from '../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../store/tracking/trackingEvents'
import { Button } from '../ui/buttons/Button'
import { DialogCard } from '../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { Icon } from '../ui/pictures/Icon'
import { space } from '../ui/theme'
import { resetCount } from './rateCounters'
import { whenUndisturbed } from './undisturbed'

const ICON_SIZE = 80

async function onAgree() {
  await TolvaneDialog.dismiss()
  if (store.getState().app.isInAppRatingSupported) {
    store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_REQUESTED_TO_PROMPT_RATING_DIALOG))
    inBackground(TolvaneApplication.showStoreReviewDialog)
  } else {
    store.dispatch(tagEvent(TRACKING_EVENTS.EVENT_REDIRECT_TO_RATING))
    inBackground(TolvaneApplication.goToAppReview)
  }
}

function RateAtStoreCard() {
  return (
    <View style={styles.frame}>
      <DialogCard
        mfKeyTitle="view.rate_at_store.love_tolvane"
        mfKeyText="page.settings.dialog.content.rate_tolvane"
        mfArgs={{ PLATFORM: platform.OS }}
        contentStyle={styles.belowIcon}
      >
        <Button mfKey="phrase.of_course" onPress={onAgree} />
        <Button kind="secondary" mfKey="view.rate_at_store.ask_me_later" onPress={TolvaneDialog.dismiss} />
        <Button kind="secondary" mfKey="phrase.no_thanks" onPress={TolvaneDialog.dismiss} />
      </DialogCard>
      <Icon source={appIcon} size={ICON_SIZE} style={styles.icon} />
    </View>
  )
}

export const RateAtStoreDialog = {
  show: () =>
    TolvaneApplication.isInStore() &&
    whenUndisturbed(() => {
      Keyboard.dismiss()
      // A card that the host turned away has not been seen, so the counters stay for the next occasion.
      if (!TolvaneDialog.show({ renderDialog: () => <RateAtStoreCard /> })) return
      if (isRegistered()) inBackground(() => store.dispatch(incrementRatingDialogDisplayedCount()))
      inBackground(() => store.dispatch(resetCount()))
    }),
}

const styles = StyleSheet.create({
  // The card brings a margin of its own; together they leave room for the icon's upper half.
  frame: { flexShrink: 1, paddingTop: ICON_SIZE / 2 - space.xl, pointerEvents: 'box-none' },
  belowIcon: { paddingTop: ICON_SIZE / 2 + space.l },
  icon: { position: 'absolute', top: 0, alignSelf: 'center' },
})
