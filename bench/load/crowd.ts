// Some of the visitors, in a process of their own.
import { play } from './visits'

process.once('message', async (task: Parameters<typeof play>) => {
  process.send?.(await play(...task))
  process.disconnect()
})
