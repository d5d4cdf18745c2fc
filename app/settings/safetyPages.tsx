import { ScrollView, StyleSheet, View } from 'react-native'
import { useSelector } from 'react-redux'
import { InAppBrowser } from '../../device/outside/inAppBrowser'
import { MFText } from '../i18n/MFText'
import { composeKey } from '../i18n/translate'
import iconAddPerson from '../img/generated/ic_itemchat_invite.png'
import picture from '../img/generated/ic_stay_safe_alert.png'
import type { ScreenProps } from '../navigation/screenProps'
import type { RootState } from '../store/currentStore'
import { PAGE_NAMES } from '../store/vocabulary/routeNames'
import { Page } from '../ui/pages/Page'
import { Icon } from '../ui/pictures/Icon'
import { color, space, typography } from '../ui/theme'
import { SettingsGroup, SettingsList } from './SettingsItem'

/** How many bullets each section of a page has, by the prefix of the page's message keys. */
const BULLETS = {
  'page.tips_on_trust_safety': [2, 2, 4, 3, 3, 3, 1],
  'page.tips_on_in_person_exchanges': [1, 3, 2],
  'page.tips_on_payments': [3, 3, 2, 2, 4],
}

/** Sections and bullets that only make sense where people can pay with PayPal. */
const ABOUT_PAYPAL = [
  'page.tips_on_trust_safety.section_4',
  'page.tips_on_in_person_exchanges.section_2.content_0',
  'page.tips_on_payments.section_0',
  'page.tips_on_payments.section_1.content_2',
  'page.tips_on_payments.section_3',
  'page.tips_on_payments.section_4',
]

const ADD_PERSON_TOKEN = /\[add person in chat icon\]/

function Bullet({ name }: { name: string }) {
  return (
    <View role="listitem" style={styles.bullet}>
      <View style={styles.dot} />
      <MFText
        parseLink
        mfKey={composeKey(name)}
        mfKeySuffix={composeKey(`${name}.learn_more`)}
        customRenderRegex={ADD_PERSON_TOKEN}
        customRender={() => <Icon source={iconAddPerson} size={18} />}
        style={styles.text}
        linkStyle={styles.link}
        onPressLink={(url) => InAppBrowser.show({ url })}
      />
    </View>
  )
}

function Tips({ prefix, untitledSection }: { prefix: keyof typeof BULLETS; untitledSection?: number }) {
  const payPalOffered = useSelector(({ options }: RootState) => options.payPalOffered)
  const isShown = (name: string) => payPalOffered || !ABOUT_PAYPAL.includes(name)
  return (
    <Page mfKeyTitle={`${prefix}.title`}>
      <ScrollView contentContainerStyle={styles.column}>
        <Icon source={picture} style={styles.picture} />
        {BULLETS[prefix].map((count, index) => {
          const section = `${prefix}.section_${index}`
          if (!isShown(section)) return null
          const bullets = Array.from({ length: count }, (_, bullet) => `${section}.content_${bullet}`)
          return (
            <View key={section} style={styles.section}>
              {index !== untitledSection && (
                <MFText
                  role="heading"
                  aria-level={2}
                  mfKey={composeKey(`${section}.title`)}
                  style={styles.title}
                />
              )}
              <View role="list" style={styles.section}>
                {bullets.filter(isShown).map((name) => (
                  <Bullet key={name} name={name} />
                ))}
              </View>
            </View>
          )
        })}
      </ScrollView>
    </Page>
  )
}

export const TipsOnTrustSafetyPage = () => <Tips prefix="page.tips_on_trust_safety" untitledSection={0} />
export const TipsOnInPersonExchangesPage = () => <Tips prefix="page.tips_on_in_person_exchanges" />
export const TipsOnPaymentsPage = () => <Tips prefix="page.tips_on_payments" />

const MENU = [
  ['page.tips_on_trust_safety.title', PAGE_NAMES.TIPS_ON_TRUST_SAFETY_PAGE],
  ['page.tips_on_in_person_exchanges.title', PAGE_NAMES.TIPS_ON_IN_PERSON_EXCHANGES_PAGE],
  ['page.tips_on_payments.title', PAGE_NAMES.TIPS_ON_PAYMENTS_PAGE],
] as const

export function TrustSafetyPage({ navigationAction }: ScreenProps<'TrustSafetyPage'>) {
  return (
    <Page mfKeyTitle="page.settings.label.trust_safety">
      <SettingsList>
        <SettingsGroup
          rows={MENU.map(([mfKey, route]) => ({ mfKey, onPress: () => navigationAction.push(route) }))}
        />
      </SettingsList>
    </Page>
  )
}

const styles = StyleSheet.create({
  column: { gap: space.xl, padding: space.xl },
  picture: { alignSelf: 'center' },
  section: { gap: space.s },
  title: { ...typography.body, color: color.heading, fontWeight: 'bold' },
  bullet: { flexDirection: 'row', gap: space.m },
  dot: { width: 6, height: 6, marginTop: 9, borderRadius: 3, backgroundColor: color.iconMuted },
  text: { ...typography.body, flex: 1 },
  link: { color: color.brandText, textDecorationLine: 'underline' },
})
