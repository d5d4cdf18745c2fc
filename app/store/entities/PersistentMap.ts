const BITS_PER_LEVEL = 4
const WIDTH = 1 << BITS_PER_LEVEL
/** 65,536 buckets: a phone never holds so many records of one type that the buckets grow long. */
const LEVELS = 4

type Entry<Value> = readonly [key: string, value: Value]
type Bucket<Value> = readonly Entry<Value>[]
/** A branch above the last level, a bucket on it. */
type Node<Value> = Branch<Value> | Bucket<Value>
type Branch<Value> = readonly (Node<Value> | undefined)[]

const EMPTY_BRANCH: Branch<never> = Array.from({ length: WIDTH })

/** FNV-1a, folded so that the low bits, which choose the path, depend on all of it. */
function hashOf(key: string): number {
  let hash = 0x811c9dc5
  for (let at = 0; at < key.length; at++) hash = Math.imul(hash ^ key.charCodeAt(at), 0x01000193)
  return hash ^ (hash >>> 16)
}

const slotOf = (hash: number, level: number) => (hash >>> (level * BITS_PER_LEVEL)) % WIDTH

function withBucket<Value>(node: Node<Value>, hash: number, level: number, bucket: Bucket<Value>) {
  if (level === LEVELS) return bucket
  const copy = (node as Branch<Value>).slice()
  const slot = slotOf(hash, level)
  copy[slot] = withBucket(copy[slot] ?? EMPTY_BRANCH, hash, level + 1, bucket)
  return copy
}

function entriesBelow<Value>(node: Node<Value>, level: number): Bucket<Value> {
  if (level === LEVELS) return node as Bucket<Value>
  return (node as Branch<Value>).flatMap((child) => (child ? entriesBelow(child, level + 1) : []))
}

/**
 * An immutable map from text to value. A write copies one short path of a hash trie and shares all the
 * rest, so its cost does not depend on the size of the map. The order of the entries means nothing.
 */
export class PersistentMap<Value> {
  /** The one empty map, which fits wherever a map is expected. */
  static readonly empty = new PersistentMap<never>(EMPTY_BRANCH, 0)

  private constructor(
    private readonly root: Node<Value>,
    readonly size: number,
  ) {}

  get(key: string): Value | undefined {
    return this.bucketOf(hashOf(key)).find((entry) => entry[0] === key)?.[1]
  }

  /** Returns this very map when it holds the value already. */
  set(key: string, value: Value): PersistentMap<Value> {
    return this.get(key) === value ? this : this.replace(key, [[key, value]])
  }

  /** Returns this very map when it lacks the key. */
  delete(key: string): PersistentMap<Value> {
    return this.get(key) === undefined ? this : this.replace(key, [])
  }

  entries(): readonly Entry<Value>[] {
    return entriesBelow(this.root, 0)
  }

  values(): Value[] {
    return this.entries().map(([, value]) => value)
  }

  private bucketOf(hash: number): Bucket<Value> {
    let node: Node<Value> | undefined = this.root
    for (let level = 0; node && level < LEVELS; level++) node = (node as Branch<Value>)[slotOf(hash, level)]
    return (node ?? []) as Bucket<Value>
  }

  private replace(key: string, entries: Bucket<Value>): PersistentMap<Value> {
    const hash = hashOf(key)
    const before = this.bucketOf(hash)
    const after = before.filter((entry) => entry[0] !== key).concat(entries)
    return new PersistentMap(withBucket(this.root, hash, 0, after), this.size + after.length - before.length)
  }
}
