import { readSettings } from './settings'
import { startBackend } from './startBackend'

async function main() {
  const settings = readSettings()
  const backend = await startBackend(settings)
  for (const signal of ['SIGINT', 'SIGTERM'])
    process.once(signal, () => backend.stop().then(() => process.exit()))

  console.log(`Tolvane is running at ${backend.url}`)
  if (settings.development) return console.log(`E-mails, SMS and pushes land in ${backend.url}outbox`)
  if (!settings.mailWebhookUrl) console.warn('MAIL_WEBHOOK_URL is not set: no e-mail can be sent.')
  if (!settings.smsWebhookUrl) console.warn('SMS_WEBHOOK_URL is not set: no SMS can be sent.')
}

main().catch((error) => {
  console.error(`Tolvane could not start: ${error.message}`)
  process.exit(1)
})
