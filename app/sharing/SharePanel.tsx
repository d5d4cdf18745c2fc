import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native'
import { MFText, type MFTextProps } from '../i18n/MFText'
import type { MessageKey } from '../i18n/translate'
import iconClose from '../img/generated/btn_close_notification.png'
import { pressed } from '../store/pressed'
import { IconButton } from '../ui/buttons/IconButton'
import { DialogCard, showSheet } from '../ui/dialogs/DialogCard'
import { DIALOG_TITLE_ID, TolvaneDialog } from '../ui/dialogs/TolvaneDialog'
import { color, space } from '../ui/theme'
import { ShareChannelPanel, type ShareChannelPanelProps } from './ShareChannelPanel'
import type { ShareChannel } from './shareChannels'

export function ShareTitle(props: MFTextProps) {
  return <MFText role="heading" {...props} style={styles.title} />
}

/** The white sheet of every choice of a channel. */
export function ShareSheet({ onClose, children }: { onClose?(): void; children: ReactNode }) {
  return (
    <DialogCard kind="sheet" contentStyle={styles.sheet}>
      {children}
      <IconButton
        source={iconClose}
        mfKeyLabel="verb.close"
        style={styles.close}
        onPress={() => onClose?.()}
      />
    </DialogCard>
  )
}

interface Choice extends Pick<ShareChannelPanelProps, 'mode' | 'excludeShareChannels'> {
  mfKeyTitle?: MessageKey
  onShare(channel: ShareChannel): unknown
}

interface Props extends Choice, Pick<ViewProps, 'onLayout'> {
  /** Called by the cross, and after a channel was picked. */
  hideCallback?(): void
  surpressStyleAbsolute?: boolean
  style?: StyleProp<ViewStyle>
}

const USUALLY_EXCLUDED = ['instagram', 'direct_chat', 'native_share'] as const

export function SharePanel({
  mfKeyTitle = 'view.share.default_title',
  excludeShareChannels = USUALLY_EXCLUDED,
  mode,
  onShare,
  hideCallback,
  surpressStyleAbsolute,
  style,
  onLayout,
}: Props) {
  return (
    <View style={[surpressStyleAbsolute ? styles.inFlow : styles.absolute, style]} onLayout={onLayout}>
      <ShareSheet onClose={hideCallback}>
        <ShareTitle id={DIALOG_TITLE_ID} mfKey={mfKeyTitle} />
        <ShareChannelPanel
          hideTopSeparator
          mode={mode}
          excludeShareChannels={excludeShareChannels}
          onShare={(channel) => {
            pressed(onShare(channel))
            hideCallback?.()
          }}
        />
      </ShareSheet>
    </View>
  )
}

export const showSharePanel = (choice: Choice) =>
  showSheet({
    renderDialog: () => <SharePanel {...choice} surpressStyleAbsolute hideCallback={TolvaneDialog.dismiss} />,
  })

const styles = StyleSheet.create({
  absolute: { position: 'absolute', left: 0, right: 0 },
  inFlow: { flexShrink: 1 },
  sheet: { gap: 0, padding: 0, paddingTop: 0, paddingBottom: space.s },
  title: {
    paddingVertical: space.l,
    paddingHorizontal: 48,
    fontSize: 18,
    lineHeight: 22,
    color: color.heading,
    textAlign: 'center',
  },
  close: { position: 'absolute', top: 3, right: 0, width: 48, height: 48 },
})
