import { createServices } from '../context'
import { openDatabase } from '../database/openDatabase'
import { readSettings } from '../settings'
import { fillFirstData } from './firstData'

// Whoever runs this command wants the examples, unless EXAMPLE_DATA says otherwise.
const settings = readSettings({ ...process.env, EXAMPLE_DATA: process.env.EXAMPLE_DATA || 'true' })
const database = await openDatabase(settings)
try {
  const publicUrl = settings.publicUrl ?? `http://localhost:${settings.port}/`
  const filled = await fillFirstData(await createServices({ ...settings, publicUrl }, database))
  console.log(
    filled.length > 0 ? `Filled in: ${filled.join(', ')}.` : 'The database has its first data already.',
  )
} finally {
  await database.close()
}
