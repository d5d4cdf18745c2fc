import { Component } from 'react'
import { BackButton } from '../../device/backButton'
import type { Subscription } from '../../device/emitter'
import { store } from '../store/currentStore'
import { AppNavigator } from './AppNavigator'
import { onBackPress } from './backPress'

/** The app's root. */
export class TolvaneAppAll extends Component {
  private backButton?: Subscription

  override componentDidMount() {
    this.backButton = BackButton.addListener(() => store.dispatch(onBackPress()))
  }

  override componentWillUnmount() {
    this.backButton?.remove()
  }

  override render() {
    return <AppNavigator />
  }
}
