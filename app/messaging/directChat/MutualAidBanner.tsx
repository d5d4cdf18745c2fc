import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { openUrl } from '../../../device/outside/openUrl'
import { appConfig } from '../../config/appConfig'
import { MFText } from '../../i18n/MFText'
import { translate } from '../../i18n/translate'
import { alertAction } from '../../store/alerts/alertAction'
import { store } from '../../store/currentStore'
import { tagEvent } from '../../store/tracking/trackEventAction'
import { TRACKING_EVENTS } from '../../store/tracking/trackingEvents'
import { Touchable } from '../../ui/Touchable'
import { color, space, typography } from '../../ui/theme'

const BANNER = 'page.direct_chat.mutual_aids.banner'

async function openHelpPage() {
  const LINK = appConfig.mutualAidHelpUrl
  if (await openUrl(LINK)) return
  store.dispatch(alertAction.ok({ mfKeyContent: `${BANNER}.open_link.fail`, mfArgsContent: { LINK } }))
}

/** Advice for two people of whom one offers help. */
export function MutualAidBanner() {
  const [isExpanded, setExpanded] = useState(false)
  const toggle = () => {
    store.dispatch(
      tagEvent(TRACKING_EVENTS[`EVENT_TAP_SEE_${isExpanded ? 'LESS' : 'MORE'}_ON_MUTUAL_AID_DM_BANNER`]),
    )
    setExpanded(!isExpanded)
  }
  return (
    <View style={styles.banner}>
      <MFText mfKey={`${BANNER}.message0`} style={styles.heading} />
      <MFText
        mfKey={`${BANNER}.message1`}
        numberOfLines={isExpanded ? undefined : 2}
        style={typography.small}
      />
      {isExpanded && (
        <>
          <MFText mfKey={`${BANNER}.message2`} style={typography.small} />
          <Text>
            <MFText mfKey={`${BANNER}.message3`} style={typography.small} />
            <MFText role="link" mfKey={`${BANNER}.link`} style={styles.link} onPress={openHelpPage} />
          </Text>
        </>
      )}
      <Touchable hasText aria-expanded={isExpanded} hitSlop={space.m} style={styles.toggle} onPress={toggle}>
        <MFText
          preformatted={
            isExpanded ? translate(`${BANNER}.show_less`) : `... ${translate(`${BANNER}.show_more`)}`
          }
          style={styles.link}
        />
      </Touchable>
    </View>
  )
}

const styles = StyleSheet.create({
  banner: {
    gap: space.xs,
    paddingHorizontal: space.l,
    paddingVertical: space.m,
    backgroundColor: color.brandSoft,
  },
  heading: { ...typography.small, fontWeight: 'bold', color: color.heading },
  link: { ...typography.small, fontWeight: 'bold', color: color.brandText },
  toggle: { alignSelf: 'flex-end' },
})
