/**
 * Hands the views of cells that left the screen to those that come: filling a view anew costs a fraction of
 * making one. A cell keeps its slot, which is its React key, for as long as it is drawn.
 */
export class Slots {
  private byPosition = new Map<number, number>()

  /** The slot of each position, in the order given. */
  assign(positions: readonly number[]): [position: number, slot: number][] {
    const taken = new Set(positions.map((position) => this.byPosition.get(position)))
    let free = 0
    const nextFree = () => {
      while (taken.has(free)) free++
      return free++
    }
    this.byPosition = new Map(
      positions.map((position) => [position, this.byPosition.get(position) ?? nextFree()]),
    )
    return [...this.byPosition]
  }
}
