import { runCommand } from '../command'
import { readSettings } from '../settings'
import { fillFirstData } from './firstData'

// Whoever runs this command wants the examples, unless EXAMPLE_DATA says otherwise.
const settings = readSettings({ ...process.env, EXAMPLE_DATA: process.env.EXAMPLE_DATA || 'true' })
await runCommand(settings, async (services) => {
  const filled = await fillFirstData(services)
  console.log(
    filled.length > 0 ? `Filled in: ${filled.join(', ')}.` : 'The database has its first data already.',
  )
})
