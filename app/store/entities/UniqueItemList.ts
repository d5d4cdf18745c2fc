interface PushOptions {
  shouldSort?: boolean
  /** Whether an item whose key is present replaces the old one as a new item, or is dropped. */
  pushToBackIfExists?: boolean
}

/**
 * An ordered list without duplicates. A list that is in the store is never changed: a slice clones it,
 * changes the clone and stores the clone.
 */
export class UniqueItemList<Item> {
  private readonly keys: Set<unknown>
  private items: Item[]

  /** `items` is what the list starts with: in order, and without duplicates. */
  constructor(
    private readonly getId: (item: Item) => unknown,
    private readonly cmp?: (a: Item, b: Item) => number,
    items: readonly Item[] = [],
  ) {
    this.items = [...items]
    this.keys = new Set(items.map((item) => getId(item)))
  }

  get length(): number {
    return this.items.length
  }

  has(item: Item): boolean {
    return this.keys.has(this.getId(item))
  }

  push(item: Item, { shouldSort = true, pushToBackIfExists = true }: PushOptions = {}): void {
    const isPresent = this.has(item)
    if (isPresent && !pushToBackIfExists) return
    this.remove(item)
    this.keys.add(this.getId(item))
    this.items.push(item)
    if (this.cmp && (shouldSort || isPresent)) this.items.sort(this.cmp)
  }

  /** Puts an absent item first; one that is present stays where it is. */
  prepend(item: Item): void {
    if (this.has(item)) return
    this.keys.add(this.getId(item))
    this.items.unshift(item)
  }

  /** Returns the item that was stored under the key. */
  remove(item: Item): Item | null {
    const key = this.getId(item)
    if (!this.keys.delete(key)) return null
    const position = this.items.findIndex((candidate) => this.getId(candidate) === key)
    return this.items.splice(position, 1)[0] ?? null
  }

  clear(): void {
    this.keys.clear()
    this.items = []
  }

  getItemAt(position: number): Item | undefined {
    return this.items[position]
  }

  toArray(): readonly Item[] {
    return this.items
  }

  clone(): UniqueItemList<Item> {
    return new UniqueItemList(this.getId, this.cmp, this.items)
  }
}
