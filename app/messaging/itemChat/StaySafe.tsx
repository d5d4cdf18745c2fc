import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useSelector } from 'react-redux'
import type { TypedId } from '../../../contract/values'
import { InAppBrowser } from '../../../device/outside/inAppBrowser'
import { runAfterInteractions } from '../../../device/screen/interactions'
import type { FlagDialogOptions } from '../../deal/listing/listingDialogs'
import { MFText } from '../../i18n/MFText'
import iconSafe from '../../img/generated/ic_deal_safe.png'
import picture from '../../img/generated/ic_stay_safe_alert.png'
import type { RootState } from '../../store/currentStore'
import { Button } from '../../ui/buttons/Button'
import { DialogCard, showSheet } from '../../ui/dialogs/DialogCard'
import { TolvaneDialog } from '../../ui/dialogs/TolvaneDialog'
import { Icon } from '../../ui/pictures/Icon'
import { color, space, typography } from '../../ui/theme'
import { hasWrittenFlaggedWord } from './flaggedWords'

type FlagUser = (extra: FlagDialogOptions) => void

function StaySafeSheet({ onFlag }: { onFlag(): void }) {
  return (
    <DialogCard kind="sheet" picture={picture} mfKeyTitle="page.chat.stay_safe_alert.title">
      {([0, 1, 2] as const).map((index) => (
        <View key={index} style={styles.bullet}>
          <Icon source={iconSafe} />
          <MFText
            parseLink
            mfKey={`page.chat.stay_safe_alert.content_${index}`}
            mfKeySuffix={index === 0 ? 'page.chat.stay_safe_alert.content_0.learn_more' : undefined}
            style={styles.bulletText}
            linkStyle={styles.link}
            onPressLink={(url) => InAppBrowser.show({ url })}
          />
        </View>
      ))}
      <Button
        mfKey="page.chat.stay_safe_alert.label.continue"
        style={styles.button}
        onPress={TolvaneDialog.dismiss}
      />
      <Text style={styles.hint}>
        <MFText mfKey="page.chat.stay_safe_alert.hint_0" style={typography.caption} />
        <MFText
          role="link"
          mfKey="page.chat.stay_safe_alert.flag_anchor"
          style={[typography.caption, styles.link]}
          onPress={onFlag}
        />
        <MFText mfKey="page.chat.stay_safe_alert.hint_1" style={typography.caption} />
      </Text>
    </DialogCard>
  )
}

function showStaySafeSheet(flagUser: FlagUser) {
  const comeBack = () => showStaySafeSheet(flagUser)
  const flag = async () => {
    await TolvaneDialog.dismiss()
    flagUser({ onPressCloseButton: comeBack, onPressNegativeButton: comeBack })
  }
  showSheet({ renderDialog: () => <StaySafeSheet onFlag={flag} /> })
}

interface Props {
  topicTypedId: TypedId<'topic'> | undefined
  themTypedId: TypedId<'tolvane_user'> | null
  /** When the chat had last been read as the page opened, in milliseconds. */
  since: number
  isScreenActive: boolean
  flagUser: FlagUser
}

/** Warns, once, when the other side writes of paying outside the app. Draws nothing itself. */
export function StaySafeWatcher({ topicTypedId, themTypedId, since, isScreenActive, flagUser }: Props) {
  const [hasWarned, setHasWarned] = useState(false)
  const mustWarn = useSelector(
    (state: RootState) =>
      isScreenActive && !hasWarned && hasWrittenFlaggedWord(state, topicTypedId, themTypedId, since),
  )
  useEffect(() => {
    if (!mustWarn) return
    return runAfterInteractions(() => {
      setHasWarned(true)
      showStaySafeSheet(flagUser)
    }).cancel
  }, [mustWarn, flagUser])
  return null
}

const styles = StyleSheet.create({
  bullet: { flexDirection: 'row', gap: space.m, paddingHorizontal: space.xs },
  bulletText: { ...typography.small, flex: 1 },
  link: { color: color.brandText, textDecorationLine: 'underline' },
  button: { marginTop: space.xs },
  hint: { textAlign: 'center' },
})
