import { later } from './engine'
import { fieldText, focusField, forgetLostField } from './fields'
import { complain, type Frame, type Measured, machine, setup } from './machine'
import { fragmentsOf, lookOf, measureText, textIn } from './text'
import { emitTo, isField, isPartOfText, isText, type Props, screen, type View } from './views'

const WHOLE_SCREEN = { left: 0, top: 0, width: setup.width, height: setup.height }

/** Android's text fields have a padding of their own, unless the style has one. */
function fieldStyle(props: Props): Props {
  const { padding, paddingHorizontal = padding, paddingVertical = padding } = props
  return {
    ...(paddingHorizontal === undefined && { paddingLeft: 4, paddingRight: 4 }),
    ...(paddingVertical === undefined && { paddingTop: 10, paddingBottom: 11 }),
    ...props,
  }
}

function styleOf(view: View): Props {
  if (isField(view)) return fieldStyle(view.props)
  if (view.viewName === 'RCTModalHostView') return { ...view.props, position: 'absolute', ...WHOLE_SCREEN }
  return view.props
}

function sizeOf(view: View, room: number): [width: number, height: number] {
  const { multiline, placeholder, numberOfLines } = view.props
  if (!isField(view)) {
    const { width, height } = measureText(fragmentsOf(view), room, numberOfLines)
    return [Math.ceil(width * 2) / 2, height]
  }
  const text = multiline ? fieldText(view) || String(placeholder ?? ' ') : 'X'
  const { width, height } = measureText([{ text, ...lookOf(view.props) }], room, numberOfLines)
  return [multiline ? width : room, height]
}

async function loadPicture(view: View) {
  const [source = view.props.source] = [view.props.source ?? view.props.src].flat() as { uri?: string }[]
  const uri = (source as { uri?: string } | undefined)?.uri
  if (!uri) return
  emitTo(view, 'topLoadStart')
  const size = await machine.pictureSize(uri)
  if (size) emitTo(view, 'topLoad', { source: { uri, url: uri, ...size } })
  else emitTo(view, 'topError', { error: 'failed' })
  emitTo(view, 'topLoadEnd')
}

/** What a native view does of its own accord once it is there. */
function appear(view: View) {
  const { viewName } = view
  if (viewName === 'RNCSafeAreaProvider')
    emitTo(view, 'topInsetsChange', { insets: setup.insets, frame: { x: 0, y: 0, ...WHOLE_SCREEN } })
  if (viewName === 'RCTModalHostView') emitTo(view, 'topShow')
  if (viewName.includes('ExpoCamera')) emitTo(view, 'topCameraReady')
  if (viewName === 'RCTImageView' || viewName.includes('ExpoImage')) void loadPicture(view)
  if (isField(view) && view.props.autoFocus) focusField(view)
}

const isSame = (a: Frame | undefined, b: Frame) =>
  a?.x === b.x && a.y === b.y && a.width === b.width && a.height === b.height

function tellLines(view: View, width: number) {
  const { height, lines } = measureText(fragmentsOf(view), width)
  const text = textIn(view)
  const line = { x: 0, width, height: height / lines }
  emitTo(view, 'topTextLayout', {
    lines: Array.from({ length: lines }, (_, index) => ({
      ...line,
      y: index * line.height,
      text: index === 0 ? text : '',
    })),
  })
}

function layOutRoot(root: View) {
  const views: View[] = []
  const measured: Measured[] = []
  const add = (view: View, parent: number) => {
    const index = views.push(view) - 1
    const isMeasured = isText(view) || isField(view)
    measured.push({ parent, style: styleOf(view), isMeasured })
    if (parent >= 0) screen.parents.set(view.tag, views[parent] as View)
    if (isMeasured) return
    for (const child of view.children) {
      if (isPartOfText(child)) complain('text outside <Text>', `"${textIn(child)}" in ${view.viewName}`)
      else add(child, index)
    }
  }
  add(root, -1)
  return machine
    .layOut(measured, (index, room) => sizeOf(views[index] as View, room))
    .map((frame, index) => ({ view: views[index] as View, frame }))
}

type OnPlaced = (before: typeof screen.frames) => void

let onPlaced: OnPlaced = () => {}
export const setOnPlaced = (handler: OnPlaced) => {
  onPlaced = handler
}

/** Places all views anew if the app has changed any, and tells them. */
export function ensureLayout() {
  if (!screen.isStale) return
  screen.isStale = false
  const before = screen.frames
  screen.parents.clear()
  const placed = [...screen.roots].flatMap(([tag, children]) =>
    layOutRoot({ tag, viewName: 'Root', rootTag: tag, props: WHOLE_SCREEN, children, handle: null }),
  )
  screen.frames = new Map(placed.map(({ view, frame }) => [view.tag, frame]))
  later(() => {
    forgetLostField()
    onPlaced(before)
    for (const { view, frame } of placed) {
      const isNew = !before.has(view.tag)
      if (view.handle && isNew) appear(view)
      if (isSame(before.get(view.tag), frame)) continue
      if (view.props.onLayout) emitTo(view, 'topLayout', { layout: frame })
      if (view.props.onTextLayout) tellLines(view, frame.width)
    }
  })
}
