import { existsSync, readFileSync } from 'node:fs'
import { isOfDevelopment } from './developmentServer'
import { FONT_FILES } from './machine/font'
import type { Fragment } from './native/text'
import type { Props, View } from './native/views'
import type { Phone } from './phone'

interface Source {
  uri?: string
  width?: number
}

const inline = (file: string, type: string) => `data:${type};base64,${readFileSync(file).toString('base64')}`

/** The address of a picture. Those of the app itself lie on this disk. */
function addressOf(uri: string) {
  if (!isOfDevelopment(uri)) return uri
  const file = new URL(uri).pathname.replace('/assets/', '')
  return existsSync(file) ? inline(file, `image/${file.split('.').pop()}`) : ''
}

const colour = (value: unknown) => {
  if (typeof value !== 'number') return value as string | undefined
  const [alpha = 0, ...parts] = [24, 16, 8, 0].map((bits) => (value >>> bits) & 255)
  return `rgba(${parts},${alpha / 255})`
}

const px = (value: unknown) => (typeof value === 'number' ? `${value}px` : (value as string | undefined))
const escaped = (text: unknown) => String(text).replace(/[&<"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

type Style = Record<string, string | number | undefined>

const css = (style: Style) =>
  Object.entries(style)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => `${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}:${value}`)
    .join(';')

const transform = (steps: unknown) =>
  (Array.isArray(steps) ? (steps as Props[]) : [])
    .flatMap(Object.entries)
    .map(([kind, value]) => `${kind}(${kind.startsWith('translate') ? px(value) : value})`)
    .join(' ')

const shadow = (layers: unknown) =>
  (Array.isArray(layers) ? (layers as Props[]) : [])
    .map(({ offsetX, offsetY, blurRadius = 0, spreadDistance = 0, color = 0xff000000 }) =>
      [offsetX, offsetY, blurRadius, spreadDistance].map(px).concat(colour(color)).join(' '),
    )
    .join(',')

const SIDES = ['Top', 'Right', 'Bottom', 'Left']
const CORNERS = ['TopLeft', 'TopRight', 'BottomRight', 'BottomLeft']

function borders(looks: Props): Style {
  const radii = ['', ...CORNERS].map((corner) => [
    `border${corner}Radius`,
    px(looks[`border${corner}Radius`]),
  ])
  const lines = SIDES.map((side) => {
    const width = looks[`border${side}Width`] ?? looks.borderWidth
    const color = colour(looks[`border${side}Color`] ?? looks.borderColor ?? 0xff000000)
    return [`border${side}`, width ? `${width}px ${looks.borderStyle ?? 'solid'} ${color}` : undefined]
  })
  return Object.fromEntries([...radii, ...lines])
}

function gradient({ colors, startPoint, endPoint }: Props) {
  const [x0 = 0.5, y0 = 0] = (startPoint ?? []) as number[]
  const [x1 = 0.5, y1 = 1] = (endPoint ?? []) as number[]
  const angle = (Math.atan2(y1 - y0, x1 - x0) * 180) / Math.PI + 90
  return `linear-gradient(${angle}deg,${(colors as unknown[]).map(colour)})`
}

/** The picture that the view itself shows. */
function pictureHtml({ props }: View, { resizeMode, contentFit, tintColor }: Props = props) {
  const [{ uri, width } = {}] = [props.source ?? props.src].flat() as (Source | undefined)[]
  if (!uri) return ''
  const fit = String(contentFit ?? resizeMode ?? 'cover').replace('stretch', 'fill')
  const address = addressOf(uri)
  if (fit === 'repeat') return `<div style="inset:0;background:url('${address}') 0 0 / ${width}px"></div>`
  if (tintColor === undefined)
    return `<img src="${address}" style="width:100%;height:100%;object-fit:${fit}">`
  const mask = `url('${address}') center / ${fit === 'cover' ? fit : 'contain'} no-repeat`
  return `<div style="inset:0;background:${colour(tintColor)};mask:${mask}"></div>`
}

const paddingOf = (looks: Props, side: string, otherwise = 0) =>
  px(
    looks[`padding${side}`] ??
      looks[/Top|Bottom/.test(side) ? 'paddingVertical' : 'paddingHorizontal'] ??
      looks.padding ??
      otherwise,
  )

/** A picture that stands in a text like one of its letters. */
function signHtml(view: View) {
  const size = css({ width: px(view.props.width), height: px(view.props.height) })
  return `<span style="display:inline-block;position:relative;${size}">${pictureHtml(view)}</span>`
}

const span = ({ text, fontSize, isBold, lineHeight, letterSpacing, color, textDecorationLine }: Fragment) => {
  const style = css({
    fontSize: px(fontSize),
    fontWeight: isBold ? 700 : 400,
    lineHeight: lineHeight ? px(lineHeight) : 1.17,
    letterSpacing: px(letterSpacing),
    color: colour(color),
    textDecoration: textDecorationLine as string | undefined,
  })
  return `<span style="${style}">${escaped(text)}</span>`
}

function textHtml(fragments: Fragment[], looks: Props) {
  const { numberOfLines, textAlign, textAlignVertical } = looks
  const isMiddle = textAlignVertical === 'center'
  const style = css({
    padding: SIDES.map((side) => paddingOf(looks, side)).join(' '),
    textAlign: textAlign as string | undefined,
    alignContent: isMiddle ? 'center' : undefined,
    ...(numberOfLines
      ? {
          // The browser draws the "…" of a text that may have only so many lines.
          fontSize: px(fragments[0]?.fontSize),
          lineHeight: 0,
          color: colour(fragments[0]?.color),
          display: '-webkit-box',
          WebkitLineClamp: Number(numberOfLines),
          WebkitBoxOrient: 'vertical',
          overflow: 'hidden',
        }
      : {}),
  })
  return `<p style="${style}">${fragments.map((part) => (part.box ? signHtml(part.box) : span(part))).join('')}</p>`
}

const SHAPES: Record<string, string> = { RNSVGPath: 'path', RNSVGLine: 'line', RNSVGCircle: 'circle' }

/** A line drawing, such as a chart, as SVG. */
function shapeHtml({ viewName, props, children }: View): string {
  const paint = (value: unknown) => colour((value as { payload?: unknown } | undefined)?.payload) ?? 'none'
  const places = ['d', 'x1', 'x2', 'y1', 'y2', 'cx', 'cy', 'r', 'strokeWidth', 'fillOpacity']
  const attributes = places.map((name) =>
    props[name] === undefined
      ? ''
      : `${name.replace(/[WO]/, (letter) => `-${letter.toLowerCase()}`)}="${props[name]}"`,
  )
  const tag = SHAPES[viewName] ?? 'g'
  const paints = tag === 'g' ? '' : `fill="${paint(props.fill)}" stroke="${paint(props.stroke)}"`
  return `<${tag} ${attributes.join(' ')} ${paints}>${children.map(shapeHtml).join('')}</${tag}>`
}

/** Draws what the phone shows: places and looks are those that have reached the native views. */
export function pageOf({ native }: Phone): string {
  const fieldHtml = (view: View, looks: Props) => {
    const { multiline, placeholder, placeholderTextColor, secureTextEntry, textAlignVertical } = looks
    const text = native.fieldText(view)
    const shown = secureTextEntry ? '•'.repeat(text.length) : text
    const cursor = native.focusedField()?.tag === view.tag ? '|' : ''
    const style = css({
      padding: `${paddingOf(looks, 'Top', 10)} 0 0 ${paddingOf(looks, 'Left', 4)}`,
      fontSize: px(native.lookOf(looks).fontSize),
      fontWeight: String(looks.fontWeight ?? 400),
      color: colour(text ? looks.color : placeholderTextColor),
      whiteSpace: multiline ? undefined : 'pre',
      // Android cuts what a field has no room for, the hint too.
      overflow: 'hidden',
      ...(textAlignVertical === 'top' ? {} : { paddingTop: 0, alignContent: 'center' }),
    })
    return `<p style="${style}">${escaped(shown)}${cursor}${shown ? '' : escaped(placeholder ?? '')}</p>`
  }

  const viewHtml = (view: View): string => {
    const frame = native.screen.frames.get(view.tag)
    const looks = native.looksOf(view)
    if (!frame || looks.display === 'none') return ''
    const isClipping = looks.overflow === 'hidden' || looks.overflow === 'scroll' || native.isScroller(view)
    const style = css({
      left: px(frame.x),
      top: px(frame.y),
      width: px(frame.width),
      height: px(frame.height),
      backgroundColor: colour(looks.backgroundColor),
      opacity: looks.opacity as number | undefined,
      transform: transform(looks.transform) || undefined,
      overflow: isClipping ? 'hidden' : undefined,
      boxShadow: shadow(looks.boxShadow) || undefined,
      // The colours of a refresh control are its arrow's.
      backgroundImage:
        looks.colors && view.viewName !== 'AndroidSwipeRefreshLayout' ? gradient(looks) : undefined,
      ...borders(looks),
    })
    return `<div style="${style}">${contentHtml(view, looks)}</div>`
  }

  const contentHtml = (view: View, looks: Props) => {
    if (native.isText(view)) return textHtml(native.fragmentsOf(view), looks)
    if (view.viewName.startsWith('RNSVGSvgView'))
      return `<svg width="100%" height="100%">${view.children.map(shapeHtml).join('')}</svg>`
    if (native.isField(view)) return fieldHtml(view, looks)
    const picture = pictureHtml(view, looks)
    const children = native.inOrder(view.children).filter((child) => !native.isPartOfText(child))
    const { x, y } = native.offsetOf(view)
    const inner = children.map(viewHtml).join('')
    return picture + (x || y ? `<div style="inset:0;translate:${-x}px ${-y}px">${inner}</div>` : inner)
  }

  native.seenViews()
  const fonts = Object.entries({ 400: FONT_FILES.regular, 700: FONT_FILES.bold }).map(
    ([weight, file]) =>
      `@font-face{font-family:A;font-weight:${weight};src:url('${inline(file, 'font/ttf')}')}`,
  )
  return `<!doctype html><meta charset="utf-8"><style>${fonts.join('')}
    * { box-sizing: border-box; margin: 0 }
    body { font-family: A; background: #fff }
    div, img, p { position: absolute }
    p { inset: 0; font-size: 0; white-space: pre-wrap; overflow-wrap: break-word }
  </style>${[...native.screen.roots.values()].flat().map(viewHtml).join('')}`
}
