type Task = () => unknown

/** Holds back-end work that can wait until the first screen shows, then runs it one task after another. */
export class NetworkQueue {
  private tasks: Task[] = []
  private isDraining = false
  private isRunning = false

  enqueue(task: Task): void {
    this.tasks.push(task)
    void this.run()
  }

  /** For what a person might need at once. */
  enqueueFirst(task: Task): void {
    this.tasks.unshift(task)
    void this.run()
  }

  drain(): void {
    this.isDraining = true
    void this.run()
  }

  /** Discards what has not started and holds new tasks until the next `drain`. */
  dropCurrentInstance(): void {
    this.tasks = []
    this.isDraining = false
  }

  private async run(): Promise<void> {
    if (this.isRunning) return
    this.isRunning = true
    while (this.isDraining && this.tasks.length > 0) {
      try {
        await this.tasks.shift()?.()
      } catch {
        // A task whose failure matters deals with it itself.
      }
    }
    this.isRunning = false
  }
}

const networkQueue = new NetworkQueue()

export const getNetworkQueue = () => networkQueue
