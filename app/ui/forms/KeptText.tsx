import { PureComponent } from 'react'
import { inBackground } from '../../store/inBackground'
import { keptTexts } from '../../store/storage/keptTexts'

type Key = string | null | undefined

interface Props {
  /** A chat's id, or a `textKey`. Nothing is kept without one. */
  keptAs: Key
  /**
   * The key that the text may have been kept under before, such as that of a chat which the back end had not made yet.
   */
  formerly?: Key
  text: string
  /** What the field holds before anything is written. */
  blank?: string
  /** The field changes a text that is stored already: closing its form saves or drops that, so nothing stays kept. */
  isEdit?: boolean
  /** Gets what was kept, unless something new has been begun. */
  onFound(text: string): void
}

function keep(key: Key, text: string) {
  if (key) inBackground(() => keptTexts.keep(key, text))
}

/**
 * Keeps on the device what somebody writes, whatever closes the screen. Call `forgetText` once the back end has the
 * text. Not for passwords.
 */
export class KeptText extends PureComponent<Props> {
  private isGone = false

  override componentDidMount() {
    inBackground(this.restore)
  }

  override componentDidUpdate(before: Props) {
    const { keptAs, text } = this.props
    if (before.keptAs === keptAs) {
      if (before.text !== text) keep(keptAs, this.isBlank ? '' : text)
    } else if (this.isBlank) inBackground(this.restore)
    else {
      keep(before.keptAs, '')
      keep(keptAs, text)
    }
  }

  override componentWillUnmount() {
    this.isGone = true
    if (this.props.isEdit) keep(this.props.keptAs, '')
  }

  private get isBlank() {
    const { text, blank = '' } = this.props
    return text === blank
  }

  private restore = async () => {
    const { keptAs, formerly } = this.props
    const texts = await keptTexts.all()
    const key = [keptAs, formerly].find((one) => one && texts[one])
    if (!key || this.isGone) return
    if (key !== this.props.keptAs) keep(key, '')
    if (this.isBlank) this.props.onFound(texts[key] ?? '')
  }

  override render() {
    return null
  }
}
