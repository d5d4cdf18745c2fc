import { answerInTerminal, runCommand } from '../command'
import { readSettings } from '../settings'
import { fillFirstData } from './firstData'

await answerInTerminal(async () => {
  // Whoever runs this command wants the examples, unless EXAMPLE_DATA says otherwise.
  const settings = readSettings({ ...process.env, EXAMPLE_DATA: process.env.EXAMPLE_DATA || 'true' })
  const filled = await runCommand(settings, fillFirstData)
  return filled.length > 0 ? `Filled in: ${filled.join(', ')}.` : 'The database has its first data already.'
})
