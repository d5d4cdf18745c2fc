import { Component, type ReactNode } from 'react'
import { signals } from '../phone/system/signals'

/**
 * Stands around the whole app, and reports errors in rendering, which end the app. On a phone React would tell only the
 * system of them.
 */
export class RenderErrors extends Component<{ children?: ReactNode }> {
  override state = { hasFailed: false }

  static getDerivedStateFromError = () => ({ hasFailed: true })

  override componentDidCatch(error: unknown) {
    signals.failWith(error)
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children
  }
}
