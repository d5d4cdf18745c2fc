import { Component, createRef } from 'react'
import type { TextInput } from 'react-native'
import { PASSWORD_MIN_LENGTH } from '../../../contract/people/account'
import { runAfterInteractions } from '../../../device/screen/interactions'
import { Keyboard } from '../../../device/screen/keyboard'
import { changePassword } from '../../data/functions/accountFunctions'
import type { ScreenProps } from '../../navigation/screenProps'
import { alertAction } from '../../store/alerts/alertAction'
import { type ConnectedProps, connectTo } from '../../store/connect'
import { inBackground } from '../../store/inBackground'
import { FormField } from '../../ui/forms/FormField'
import { FormPage } from '../../ui/forms/FormPage'
import { BackButtonBlock } from '../../ui/pages/BackButtonBlock'
import { NavBarTextButton } from '../../ui/pages/NavBarButton'
import { whileBusy } from '../../ui/whileBusy'
import { queryMyself } from '../session/session'
import { faultOfPasswordChange, type PasswordChange } from './passwordChange'

type Field = keyof PasswordChange

const LABELS = {
  current: 'page.change_password.label.current_password',
  next: 'page.change_password.label.new_password',
  confirmation: 'page.change_password.label.confirm_new_password',
} as const

const connector = connectTo(null, { alertAction, account: { changePassword, queryMyself } })

interface State {
  form: PasswordChange
  isLoading: boolean
}

class ChangePassword extends Component<
  ConnectedProps<typeof connector> & ScreenProps<'ChangePasswordPage'>,
  State
> {
  override state: State = { form: { current: '', next: '', confirmation: '' }, isLoading: false }
  private readonly inputs = {
    current: createRef<TextInput>(),
    next: createRef<TextInput>(),
    confirmation: createRef<TextInput>(),
  }

  override componentDidMount() {
    // A field that takes the focus while its page slides in would drag the page along.
    void runAfterInteractions(() => this.focus('current'))
  }

  private focus(field: Field) {
    this.inputs[field].current?.focus()
  }

  private onDone = () => {
    const { alertAction, account, navigationAction } = this.props
    const { form } = this.state
    const fault = faultOfPasswordChange(form)
    if (fault) {
      return alertAction.ok({
        mfKeyTitle: `page.change_password.alert.${fault.alert}`,
        mfArgsTitle: { LENGTH: PASSWORD_MIN_LENGTH },
        callback: () => this.focus(fault.field),
      })
    }

    const change = async () => {
      await account.changePassword(form.current, form.next)
      // The new password has unlinked PayPal.
      inBackground(account.queryMyself)
      Keyboard.dismiss()
      alertAction.ok({
        mfKeyTitle: 'page.change_password.alert.password_changed',
        callback: () => navigationAction.pop(),
      })
    }
    return whileBusy(this, 'isLoading', change, {
      mfKeyTitle: 'page.change_password.alert.fail_to_password_changed',
    })
  }

  private renderField(field: Field, following?: Field) {
    return (
      <FormField
        ref={this.inputs[field]}
        kind={field === 'current' ? 'currentPassword' : 'newPassword'}
        mfKeyLabel={LABELS[field]}
        mfKeyPlaceholder={`${LABELS[field]}.placeholder`}
        value={this.state.form[field]}
        enterKeyHint={following ? 'next' : 'done'}
        onChangeText={(text) => this.setState(({ form }) => ({ form: { ...form, [field]: text } }))}
        onSubmitEditing={following ? () => this.focus(following) : this.onDone}
      />
    )
  }

  override render() {
    return (
      <FormPage
        mfKeyTitle="page.change_password.title"
        right={<NavBarTextButton mfKey="verb.done" onPress={this.onDone} />}
        isBlocked={this.state.isLoading}
      >
        {this.renderField('current', 'next')}
        {this.renderField('next', 'confirmation')}
        {this.renderField('confirmation')}
        {this.state.isLoading && <BackButtonBlock />}
      </FormPage>
    )
  }
}

export const ChangePasswordPage = connector(ChangePassword)
