/** One reading of a list that the back end serves by offset. To start again, make a new one. */
export class Pager<Row> {
  /** In the order served, each once. */
  allRecords: readonly Row[] = []
  isFetching = false
  isEnded = false
  private offset = 0

  constructor(
    private readonly query: (page: { limit: number; offset: number }) => Promise<readonly Row[]>,
    private readonly keyOf: (row: Row) => string,
    private readonly pageSize = 50,
  ) {}

  /** Loads the next page and answers its new rows. Must not be called while `isFetching`. */
  async next(): Promise<readonly Row[]> {
    if (this.isEnded) return []
    this.isFetching = true
    try {
      const page = await this.query({ limit: this.pageSize, offset: this.offset })
      const known = new Set(this.allRecords.map(this.keyOf))
      const added = page.filter((row) => !known.has(this.keyOf(row)))
      this.allRecords = [...this.allRecords, ...added]
      this.offset += page.length
      this.isEnded = page.length < this.pageSize
      return added
    } finally {
      this.isFetching = false
    }
  }
}
