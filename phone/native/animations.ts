import { emitDevice, later } from './engine'
import { complain, machine } from './machine'
import type { Props, View } from './views'

interface Node {
  config: Config
  value?: number
  offset?: number
  parent?: number
}

type Config = { type: string } & Record<string, unknown>
type Done = (end: { finished: boolean; value: unknown }) => void

const nodes = new Map<number, Node>()
/** The nodes from which views get their looks, by the view's tag. */
const lookNodes = new Map<number, number>()
const running = new Map<number, { done: Done; tag: number; timer?: number }>()
const listened = new Set<number>()
/** Properties that the app has set on the native views themselves, past React. */
const ownProps = new Map<number, Props>()
let events: { viewTag: number; name: string; path: string[]; valueTag: number }[] = []

const numberAt = (tag: unknown) => Number(valueAt(tag))

function interpolated({ config, parent }: Node) {
  const { inputRange, outputRange, extrapolateLeft, extrapolateRight } = config as unknown as {
    inputRange: number[]
    outputRange: (number | string)[]
    extrapolateLeft: string
    extrapolateRight: string
  }
  const [first = 0, last = 0] = [inputRange[0], inputRange[inputRange.length - 1]]
  let input = numberAt(parent)
  if (extrapolateLeft === 'clamp') input = Math.max(input, first)
  if (extrapolateRight === 'clamp') input = Math.min(input, last)
  const above = inputRange.findIndex((edge, index) => index > 0 && input <= edge)
  const index = above < 0 ? inputRange.length - 1 : above
  const [from = 0, to = 0] = inputRange.slice(index - 1)
  const [low = 0, high = 0] = outputRange.slice(index - 1)
  const [start, end] = [Number.parseFloat(String(low)), Number.parseFloat(String(high))]
  const value = start + ((end - start) * (input - from)) / (to - from)
  return typeof low === 'string' ? value + low.replace(/^-?[\d.]+/, '') : value
}

function valueAt(tag: unknown): number | string {
  const node = nodes.get(tag as number)
  if (!node) return 0
  const { config } = node
  const inputs = () => (config.input as number[]).map(numberAt)
  switch (config.type) {
    case 'value':
      return (node.value ?? Number(config.value)) + (node.offset ?? Number(config.offset ?? 0))
    case 'addition':
      return inputs().reduce((a, b) => a + b)
    case 'interpolation':
      return interpolated(node)
    default:
      complain('not doubled', `an animation's ${config.type}`)
      return 0
  }
}

function styleAt(tag: unknown): Props {
  const style = nodes.get(tag as number)?.config.style ?? {}
  return Object.fromEntries(
    Object.entries(style as Props).map(([name, part]) => {
      const config = nodes.get(part as number)?.config
      if (config?.type !== 'transform') return [name, valueAt(part)]
      const steps = config.transforms as { property: string; type: string; nodeTag: number; value: unknown }[]
      return [
        'transform',
        steps.map((step) => ({
          [step.property]: step.type === 'animated' ? valueAt(step.nodeTag) : step.value,
        })),
      ]
    }),
  )
}

/** A view's properties with what animations make of them. */
export function looksOf({ tag, props }: View): Props {
  const { style, ...plain } = (nodes.get(lookNodes.get(tag) ?? -1)?.config.props ?? {}) as Props
  const animated = Object.entries(plain).map(([name, part]) => [name, valueAt(part)])
  return { ...props, ...ownProps.get(tag), ...styleAt(style), ...Object.fromEntries(animated) }
}

export const setOwnProps = ({ tag }: View, props: Props) =>
  void ownProps.set(tag, { ...ownProps.get(tag), ...props })

const tell = (tag: number) =>
  listened.has(tag) && emitDevice('onAnimatedValueUpdate', { tag, value: valueAt(tag) })

function change(tag: number, changes: Partial<Node>) {
  const node = nodes.get(tag)
  if (node) Object.assign(node, changes)
  tell(tag)
}

/** Hands the values of a view's event to the animations that follow it. */
export function animateBy({ tag }: View, event: object) {
  for (const { viewTag, path, valueTag } of events) {
    if (viewTag !== tag) continue
    const value = path.reduce<unknown>((part, key) => (part as Props | undefined)?.[key], event)
    change(valueTag, { value: Number(value) })
  }
}

/** Animations have no steps in between: a value jumps to its end when the time is over. */
export const animatedModule = {
  startOperationBatch() {},
  finishOperationBatch() {},
  createAnimatedNode: (tag: number, config: Config) => void nodes.set(tag, { config }),
  getValue: (tag: number, save: (value: unknown) => void) => save(valueAt(tag)),
  startListeningToAnimatedNodeValue: (tag: number) => void listened.add(tag),
  stopListeningToAnimatedNodeValue: (tag: number) => void listened.delete(tag),
  connectAnimatedNodes: (parent: number, child: number) => change(child, { parent }),
  disconnectAnimatedNodes() {},
  startAnimatingNode(id: number, tag: number, config: Config, done: Done) {
    const { type, frames, iterations, toValue } = config as Config & { frames?: number[]; toValue?: number }
    if (iterations === -1) return void running.set(id, { done, tag })
    const ms = type === 'frames' && frames ? frames.length * 16.7 : 300
    const timer = later(
      () => {
        running.delete(id)
        if (toValue !== undefined) change(tag, { value: toValue - (nodes.get(tag)?.offset ?? 0) })
        done({ finished: true, value: valueAt(tag) })
      },
      ms * Number(iterations || 1),
    )
    running.set(id, { done, tag, timer })
  },
  stopAnimation(id: number) {
    const run = running.get(id)
    running.delete(id)
    if (!run) return
    machine.stopTimer(run.timer)
    run.done({ finished: false, value: valueAt(run.tag) })
  },
  setAnimatedNodeValue: (tag: number, value: number) => change(tag, { value }),
  connectAnimatedNodeToView: (tag: number, viewTag: number) => void lookNodes.set(viewTag, tag),
  /** Does nothing if the view follows another node by then. */
  disconnectAnimatedNodeFromView: (tag: number, viewTag: number) =>
    void (lookNodes.get(viewTag) === tag && lookNodes.delete(viewTag)),
  restoreDefaultValues() {},
  dropAnimatedNode: (tag: number) => void nodes.delete(tag),
  addAnimatedEventToView(
    viewTag: number,
    name: string,
    { nativeEventPath, animatedValueTag }: { nativeEventPath: string[]; animatedValueTag: number },
  ) {
    events.push({ viewTag, name, path: nativeEventPath, valueTag: animatedValueTag })
  },
  removeAnimatedEventFromView(viewTag: number, name: string, valueTag: number) {
    events = events.filter(
      (event) => event.viewTag !== viewTag || event.name !== name || event.valueTag !== valueTag,
    )
  },
}
