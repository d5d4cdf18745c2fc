import { setup } from './machine'
import { isPartOfText, isText, type Props, type View } from './views'

interface Look {
  fontSize: number
  isBold: boolean
  letterSpacing: number
  lineHeight?: number
  color?: unknown
  textDecorationLine?: unknown
}

export interface Fragment extends Look {
  text: string
  /** A view that stands in the text. */
  box?: View
}

const PLAIN: Look = { fontSize: 14, isBold: false, letterSpacing: 0 }

function scaleOf({ allowFontScaling, maxFontSizeMultiplier }: Props) {
  if (allowFontScaling === false) return 1
  return Math.min(setup.fontScale, Number(maxFontSizeMultiplier) || setup.fontScale)
}

export function lookOf({ fontWeight, ...props }: Props, inherited = PLAIN): Look {
  const own = <Name extends keyof Look>(name: Name) => (props[name] ?? inherited[name]) as Look[Name]
  const scaled = (size: unknown) => (size === undefined ? undefined : Number(size) * scaleOf(props))
  return {
    fontSize: scaled(props.fontSize) ?? inherited.fontSize,
    isBold: fontWeight ? fontWeight === 'bold' || Number(fontWeight) >= 600 : inherited.isBold,
    letterSpacing: own('letterSpacing'),
    lineHeight: scaled(props.lineHeight) ?? inherited.lineHeight,
    color: own('color'),
    textDecorationLine: own('textDecorationLine'),
  }
}

/** A text in the pieces that look alike. */
export function fragmentsOf(view: View, inherited?: Look): Fragment[] {
  if (view.viewName === 'RCTRawText')
    return [{ text: String(view.props.text ?? ''), ...(inherited ?? PLAIN) }]
  const look = lookOf(view.props, inherited)
  return view.children.flatMap((child) =>
    isPartOfText(child) || isText(child) ? fragmentsOf(child, look) : [{ text: '', box: child, ...look }],
  )
}

export const textIn = (view: View) =>
  fragmentsOf(view)
    .map(({ text }) => text)
    .join('')

/**
 * The width of a character. Those that the app's font lacks, such as emoji, come from another font, in which those of
 * the Far East are wide.
 */
const widthOf = (sign: string, { fontSize, isBold, letterSpacing }: Look) => {
  const own = setup.font[isBold ? 'bold' : 'regular'][sign.codePointAt(0) ?? 0]
  return (own ?? (sign > '\u2fff' ? 1.2 : 0.556)) * fontSize + letterSpacing
}

const heightOf = ({ lineHeight, fontSize }: Look) => lineHeight ?? fontSize * 1.17

/** Breaks a text into lines as Android does, and returns the size of those that are shown. */
export function measureText(fragments: Fragment[], room: number, mostLines?: unknown) {
  const lines = [{ width: 0, height: 0 }]
  const line = () => lines[lines.length - 1] ?? { width: 0, height: 0 }
  const startLine = (look: Look) => lines.push({ width: 0, height: heightOf(look) })
  let word = 0
  let blanks = 0
  const endWord = (look: Look) => {
    if (word === 0) return
    if (line().width > 0 && line().width + blanks + word > room + 0.01) {
      startLine(look)
      blanks = 0
    }
    for (; word > room + 0.01 && room > 8; word -= room) {
      line().width = room
      startLine(look)
    }
    line().width += blanks + word
    line().height = Math.max(line().height, heightOf(look))
    blanks = word = 0
  }
  for (const fragment of fragments) {
    const { width = 0, height = 0 } = fragment.box?.props ?? {}
    word += Number(width)
    line().height = Math.max(line().height, Number(height), heightOf(fragment))
    for (const sign of fragment.text) {
      if (sign !== '\n' && sign !== ' ') word += widthOf(sign, fragment)
      else endWord(fragment)
      if (sign === ' ') blanks += widthOf(sign, fragment)
      if (sign === '\n') {
        blanks = 0
        startLine(fragment)
      }
    }
  }
  const last = fragments[fragments.length - 1]
  if (last) endWord(last)
  // Android counts the blanks at the end of a text.
  if (line().width + blanks <= room) line().width += blanks

  const shown = mostLines ? lines.slice(0, Number(mostLines)) : lines
  return {
    width: Math.max(...shown.map(({ width }) => width)),
    height: shown.reduce((sum, { height }) => sum + height, 0),
    lines: lines.length,
  }
}
