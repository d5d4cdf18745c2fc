import Yoga, {
  Align,
  Direction,
  Display,
  Edge,
  Errata,
  FlexDirection,
  Gutter,
  Justify,
  MeasureMode,
  type Node,
  Overflow,
  PositionType,
  Wrap,
} from 'yoga-layout'
import type { Machine } from '../native/machine'

type Setter = (node: Node, value: unknown) => void

const call =
  (name: string, ...first: unknown[]): Setter =>
  (node, value) =>
    (node as unknown as Record<string, (...values: unknown[]) => void>)[`set${name}`]?.(...first, value)

const capital = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

const CHOICES: Record<string, [setter: string, choices: object]> = {
  flexDirection: ['FlexDirection', FlexDirection],
  justifyContent: ['JustifyContent', Justify],
  alignItems: ['AlignItems', Align],
  alignSelf: ['AlignSelf', Align],
  alignContent: ['AlignContent', Align],
  flexWrap: ['FlexWrap', { ...Wrap, Nowrap: Wrap.NoWrap }],
  position: ['PositionType', PositionType],
  display: ['Display', Display],
  overflow: ['Overflow', Overflow],
}
const SIZE = /^(flex|flexGrow|flexShrink|flexBasis|aspectRatio|(min|max)?(width|height))$/i
const SIDE = /^(left|top|right|bottom|start|end|inset)$/
const EDGE = /^(margin|padding|border)(Left|Top|Right|Bottom|Start|End|Horizontal|Vertical|)(Width)?$/
const GAP = /^(row|column)?gap$/i

/** Complains of values that are no length, and keeps them from Yoga. */
const checked =
  (name: string, set: Setter, complain: Machine['complain']): Setter =>
  (node, value) => {
    if (typeof value === 'number' || value === 'auto' || /^-?[\d.]+%$/.test(String(value))) set(node, value)
    else complain('style', `${name}: ${JSON.stringify(value)} is no length on Android`)
  }

/** How Yoga takes a property of a style; null when it has nothing to do with the layout. */
function setterOf(name: string, complain: Machine['complain']): Setter | null {
  const [setter, choices] = CHOICES[name] ?? []
  if (setter && choices) {
    const set = call(setter)
    return (node, value) => {
      const choice = Object.entries(choices).find(
        ([key]) => key === String(value).split('-').map(capital).join(''),
      )
      if (choice) set(node, choice[1])
      else complain('style', `${name}: ${value} is unknown to Android`)
    }
  }
  if (SIZE.test(name)) return checked(name, call(capital(name)), complain)
  if (SIDE.test(name))
    return checked(name, call('Position', Edge[capital(name) as 'Left'] ?? Edge.All), complain)
  const [, kind, edge] = EDGE.exec(name) ?? []
  if (kind) return checked(name, call(capital(kind), Edge[(edge || 'All') as 'Left']), complain)
  const [gap, axis = 'all'] = GAP.exec(name) ?? []
  return gap ? checked(name, call('Gap', Gutter[capital(axis) as 'All']), complain) : null
}

/** React Native's own layout engine, with the settings that it has on Android. */
export function layoutEngine(pixelRatio: number, complain: Machine['complain']): Machine['layOut'] {
  const config = Yoga.Config.create()
  config.setErrata(Errata.All)
  config.setPointScaleFactor(pixelRatio)
  const setters = new Map<string, Setter | null>()

  return (views, measure) => {
    const nodes = views.map(({ style, isMeasured }, index) => {
      const node = Yoga.Node.create(config)
      for (const [name, value] of Object.entries(style)) {
        if (!setters.has(name)) setters.set(name, setterOf(name, complain))
        setters.get(name)?.(node, value)
      }
      if (isMeasured)
        node.setMeasureFunc((width, widthMode, height, heightMode) => {
          const room = widthMode === MeasureMode.Undefined ? Number.POSITIVE_INFINITY : width
          const [ownWidth, ownHeight] = measure(index, room)
          return {
            width: widthMode === MeasureMode.Exactly ? width : Math.min(room, ownWidth),
            height:
              heightMode === MeasureMode.Exactly
                ? height
                : Math.min(heightMode === MeasureMode.AtMost ? height : ownHeight, ownHeight),
          }
        })
      return node
    })
    views.forEach(({ parent }, index) => {
      const [above, node] = [nodes[parent], nodes[index]]
      if (above && node) above.insertChild(node, above.getChildCount())
    })
    nodes[0]?.calculateLayout(undefined, undefined, Direction.LTR)
    const frames = nodes.map((node) => {
      const { left, top, width, height } = node.getComputedLayout()
      return { x: left, y: top, width, height }
    })
    nodes[0]?.freeRecursive()
    return frames
  }
}
