import { Component, type ComponentProps } from 'react'
import type { Navigator } from '../navigation/navigationAction'
import { NavBarTextButton } from '../ui/pages/NavBarButton'

interface Props extends Omit<ComponentProps<typeof NavBarTextButton>, 'onPress'> {
  screen: { isInFront(): boolean; navigationAction: Pick<Navigator, 'pop'> }
  /** When it fails the screen stays. */
  onSave(): Promise<unknown>
}

/** Saves once, however often it is pressed, and then closes its screen unless another has come in front. */
export class SaveButton extends Component<Props> {
  private isBusy = false

  private onPress = async () => {
    if (this.isBusy) return
    this.isBusy = true
    await this.props.onSave().finally(() => {
      this.isBusy = false
    })
    const { isInFront, navigationAction } = this.props.screen
    // The button can still be pressed while its screen slides away.
    this.isBusy = isInFront()
    if (this.isBusy) navigationAction.pop()
  }

  override render() {
    const { screen: _screen, onSave: _onSave, ...button } = this.props
    return <NavBarTextButton {...button} onPress={this.onPress} />
  }
}
