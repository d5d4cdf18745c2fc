import type { IndexPath } from '../lists/productListFetchState'

const keyOf = ({ section, item }: IndexPath) => `${section}:${item}`

/** Tells which cells have stayed in view long enough to count as seen, whenever that set changes. */
export class Viewability {
  private inView = new Map<string, { path: IndexPath; since: number }>()
  private reported = ''
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly minimumMs: number,
    private readonly report: (viewableItems: IndexPath[]) => void,
  ) {}

  /** These cells are in view now. */
  see(paths: readonly IndexPath[]): void {
    const now = Date.now()
    this.inView = new Map(
      paths.map((path) => [keyOf(path), this.inView.get(keyOf(path)) ?? { path, since: now }]),
    )
    this.timer ??= setTimeout(this.judge, this.minimumMs)
  }

  /** To be called when the places hold other listings from now on, or when the grid is gone. */
  forget(): void {
    clearTimeout(this.timer)
    this.timer = undefined
    this.inView.clear()
    this.reported = ''
  }

  private readonly judge = () => {
    const cells = [...this.inView.values()]
    const waits = cells.map(({ since }) => since + this.minimumMs - Date.now())
    const pending = waits.filter((wait) => wait > 0)
    this.timer = pending.length > 0 ? setTimeout(this.judge, Math.min(...pending)) : undefined
    const viewable = cells.filter((_, index) => (waits[index] ?? 0) <= 0).map(({ path }) => path)
    const keys = viewable.map(keyOf).join()
    if (keys === this.reported) return
    this.reported = keys
    this.report(viewable)
  }
}
