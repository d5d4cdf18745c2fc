import { Component } from 'react'
import { StyleSheet, View } from 'react-native'
import { InAppBrowser } from '../../device/outside/inAppBrowser'
import { queryMyself } from '../account/session/session'
import { PaypalBenefitsView } from '../deal/payPal/PaypalBenefitsView'
import { linkPaypalAccount } from '../deal/payPal/payPalRoads'
import { type LinkResult, paypalAction } from '../deal/payPal/paypalAction'
import { MFText } from '../i18n/MFText'
import iconPaypal from '../img/generated/ic_payment_paypal.png'
import logo from '../img/generated/img_paypal_logo.png'
import type { ScreenProps } from '../navigation/screenProps'
import { actionSheetAction } from '../store/alerts/actionSheetAction'
import { alertAction } from '../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../store/connect'
import { inBackground } from '../store/inBackground'
import { Button } from '../ui/buttons/Button'
import { FormPage } from '../ui/forms/FormPage'
import { Icon } from '../ui/pictures/Icon'
import { color, radius, space, typography } from '../ui/theme'

const connector = connectTo(
  ({ privUser, options }) => ({
    // Not every account tells its address.
    account: privUser.paypalEmail || privUser.paypalMerchantId,
    commission: options.paypalCommission,
  }),
  { actionSheetAction, alertAction, paypalAction, actions: { linkPaypalAccount, queryMyself } },
)

class PaypalSettings extends Component<ConnectedProps<typeof connector> & ScreenProps<'PaypalSettingsPage'>> {
  override state = { loading: false }

  /** An account may have been linked or unlinked elsewhere, also after the system had ended the app behind PayPal's page. */
  override componentDidMount() {
    const { queryMyself, linkPaypalAccount } = this.props.actions
    inBackground(async () => {
      await queryMyself()
      if (!this.props.account) await linkPaypalAccount({ isResumed: true })
    })
  }

  /** A refusal comes as an answer or as a failure. */
  private async run(work: () => Promise<LinkResult>) {
    if (this.state.loading) return
    const stopWaiting = () => this.setState({ loading: false })
    this.setState({ loading: true })
    const glances = InAppBrowser.addListener(InAppBrowser.EVENT_GLANCE, stopWaiting)
    const outcome = await work().finally(() => {
      glances.remove()
      stopWaiting()
    })
    const error = outcome ? outcome.error : undefined
    if (error) this.props.alertAction.ok({ preformattedTitle: error.message })
  }

  private onConnectPress = () => this.run(this.props.actions.linkPaypalAccount)

  private onEditPress = () =>
    this.props.actionSheetAction.show({
      destructiveButtonIndex: 0,
      items: [
        {
          mfKey: 'page.paypal_settings.info.remove_paypal_account',
          callback: () => this.run(this.props.paypalAction.disconnect),
        },
      ],
    })

  private renderAccount(account: string) {
    return (
      <View style={styles.account}>
        <View style={styles.accountWords}>
          <MFText mfKey="page.paypal_settings.info.paypal" style={styles.accountTitle} />
          <MFText preformatted={account} numberOfLines={1} style={styles.email} />
        </View>
        <Button kind="text" mfKey="page.paypal_settings.info.edit" onPress={this.onEditPress} />
      </View>
    )
  }

  override render() {
    const { account, commission } = this.props
    return (
      <FormPage
        mfKeyTitle="page.paypal_settings.title"
        isBlocked={this.state.loading}
        footer={
          account ? (
            this.renderAccount(account)
          ) : (
            <Button
              mfKey="page.paypal_settings.button"
              iconSource={iconPaypal}
              iconPosition="left"
              iconWidth={22}
              iconPadding={space.s}
              onPress={this.onConnectPress}
            />
          )
        }
      >
        <View style={styles.header}>
          <Icon source={logo} />
          <MFText mfKey="page.paypal_settings.subtitle" style={styles.subtitle} />
        </View>
        <PaypalBenefitsView
          myRole="seller"
          feeString={`${commission}%`}
          onPressLink={(url) => InAppBrowser.show({ url })}
        />
      </FormPage>
    )
  }
}

export const PaypalSettingsPage = connector(PaypalSettings)

const styles = StyleSheet.create({
  header: {
    alignItems: 'center',
    gap: space.m,
    marginBottom: space.s,
    padding: space.l,
    borderRadius: radius.card,
    backgroundColor: color.ground,
  },
  subtitle: { ...typography.body, color: color.heading, fontWeight: 'bold', textAlign: 'center' },
  account: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingVertical: space.s,
    paddingLeft: space.l,
    borderWidth: 1,
    borderColor: color.border,
    borderRadius: radius.card,
  },
  accountWords: { flex: 1 },
  accountTitle: { ...typography.body, color: color.heading, fontWeight: 'bold' },
  email: { ...typography.small, color: color.textMuted },
})
