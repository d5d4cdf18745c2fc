import { Component, type ComponentType } from 'react'
import { StyleSheet } from 'react-native'
import { Touchable } from '../../ui/Touchable'

interface TapProps {
  accessibilityLabel: string
  /** A tap that no second one has followed. */
  onPress?(): void
  onDoubleTap?(): void
  /** In milliseconds. */
  doubleTapThresold?: number
}

/** Draws the content inside an area that fills its parent and tells single taps from double ones. */
export function withDoubleTap<Props extends object>(Content: ComponentType<Props>) {
  return class DoubleTapArea extends Component<Props & TapProps> {
    private lastTapAt = 0
    private singleTap?: ReturnType<typeof setTimeout>

    override componentWillUnmount() {
      clearTimeout(this.singleTap)
    }

    private onTap = () => {
      const threshold = this.props.doubleTapThresold || 300
      const isSecond = Date.now() - this.lastTapAt < threshold
      this.lastTapAt = Date.now()
      if (isSecond) {
        clearTimeout(this.singleTap)
        this.props.onDoubleTap?.()
      } else this.singleTap = setTimeout(() => this.props.onPress?.(), threshold)
    }

    override render() {
      const { accessibilityLabel, onPress, onDoubleTap: _, doubleTapThresold: __, ...content } = this.props
      return (
        <Touchable
          accessibilityLabel={accessibilityLabel}
          role={onPress ? 'button' : 'img'}
          tabIndex={onPress ? 0 : -1}
          feedback="none"
          style={styles.area}
          onPress={this.onTap}
        >
          <Content {...(content as Props)} />
        </Touchable>
      )
    }
  } as ComponentType<Props & TapProps>
}

const styles = StyleSheet.create({ area: { position: 'absolute', inset: 0, outlineOffset: -2 } })
