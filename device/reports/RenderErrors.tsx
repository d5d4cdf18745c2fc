import { Component, type ReactNode } from 'react'
import { signals } from '../phone/system/signals'

/**
 * Stands around the whole app, which an error in a render ends as ever. On a phone React would tell the system alone,
 * and no report would be made.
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
