import { guarded } from './engine'
import type { Frame } from './machine'

/** A property list as it reaches a native view. */
export type Props = Record<string, unknown>

/** A native view. React never changes one: it makes a copy, which keeps the tag. */
export interface View {
  tag: number
  viewName: string
  rootTag: number
  props: Props
  children: View[]
  /** React's own node, to which events go. */
  handle: unknown
}

type Dispatch = (handle: unknown, event: string, payload: object) => void

/** What the app shows: the views of each root, and where the last layout has put them. */
export const screen = {
  roots: new Map<number, View[]>(),
  frames: new Map<number, Frame>(),
  parents: new Map<number, View>(),
  /** The app has changed its views since. */
  isStale: false,
  /** Views that scroll, and how far they have. */
  offsets: new Map<number, { x: number; y: number }>(),
}

let dispatch: Dispatch = () => {}
export const setDispatch = (handler: Dispatch) => {
  dispatch = handler
}

export const emitTo = guarded((view: View, event: string, payload: object = {}) =>
  dispatch(view.handle, event, { target: view.tag, ...payload }),
)

export function viewOf(tag: number): View | undefined {
  const among = (views: View[]): View | undefined => {
    for (const view of views) {
      const found = view.tag === tag ? view : among(view.children)
      if (found) return found
    }
  }
  return among([...screen.roots.values()].flat())
}

/** The view and those that it lies in, from the inside out. */
export function withParents(view: View): View[] {
  const above = screen.parents.get(view.tag)
  return above ? [view, ...withParents(above)] : [view]
}

const OWN_TEXT = ['RCTText', 'RCTSelectableText']
const PART_OF_TEXT = ['RCTVirtualText', 'RCTRawText']

export const isText = ({ viewName }: View) => OWN_TEXT.includes(viewName)
export const isPartOfText = ({ viewName }: View) => PART_OF_TEXT.includes(viewName)
export const isField = ({ viewName }: View) => viewName === 'AndroidTextInput'
export const isScroller = ({ viewName }: View) =>
  viewName === 'RCTScrollView' || viewName === 'AndroidHorizontalScrollView'

export const offsetOf = ({ tag }: View) => screen.offsets.get(tag) ?? { x: 0, y: 0 }
