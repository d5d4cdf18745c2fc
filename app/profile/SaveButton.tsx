import { Component, type ComponentProps } from 'react'
import type { Navigator } from '../navigation/navigationAction'
import { NavBarTextButton } from '../ui/pages/NavBarButton'

interface Props extends Omit<ComponentProps<typeof NavBarTextButton>, 'onPress'> {
  screen: { isScreenActive: boolean; navigationAction: Pick<Navigator, 'pop'> }
  /** When it fails the screen stays. */
  onSave(): Promise<unknown>
}

/** Saves once, however often it is pressed, and then closes its screen unless another has come in front. */
export class SaveButton extends Component<Props> {
  private isBusy = false
  private isGone = false

  override componentWillUnmount() {
    this.isGone = true
  }

  private onPress = async () => {
    if (this.isBusy) return
    this.isBusy = true
    await this.props.onSave().finally(() => {
      this.isBusy = false
    })
    const { isScreenActive, navigationAction } = this.props.screen
    this.isBusy = isScreenActive && !this.isGone
    if (this.isBusy) navigationAction.pop()
  }

  override render() {
    const { screen: _screen, onSave: _onSave, ...button } = this.props
    return <NavBarTextButton {...button} onPress={this.onPress} />
  }
}
