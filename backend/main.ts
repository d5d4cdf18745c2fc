import { testersPassword } from './http/testers'
import { countStuckPayments } from './payPal/payments'
import { type ExampleLogin, openExampleLogins } from './seed/exampleLogins'
import { isPublic, readSettings, type Settings } from './settings'
import { startBackend } from './startBackend'

function printLogins(logins: ExampleLogin[], { examplePassword }: Settings) {
  if (logins.length > 0) console.log('People to log in as, by e-mail and password or by phone:')
  for (const { name, email, phone, password } of logins) {
    // A password that somebody chose stays out of the log.
    const shownPassword = examplePassword ? '(EXAMPLE_PASSWORD)' : password
    console.log(`  ${name.padEnd(14)}${email.padEnd(18)}${shownPassword}${phone ? `  +${phone}` : ''}`)
  }
}

async function main() {
  const settings = readSettings()
  const backend = await startBackend(settings)
  let isStopping = false
  const stop = async () => {
    // A service manager signals the whole group, and npm passes it on: the first signal counts.
    if (isStopping) return
    isStopping = true
    await backend.stop()
    process.exit()
  }
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop)

  const logins = await openExampleLogins(backend.services)
  console.log(`Tolvane is running at ${backend.url}`)
  printLogins(logins, settings)
  const stuck = await countStuckPayments(backend.services)
  if (stuck > 0)
    console.warn(
      `PAYPAL_CLIENT_ID is not set, but PayPal keeps ${stuck} of our payments. They wait until it is.`,
    )
  if (settings.development && isPublic(settings)) {
    const password = settings.examplePassword ? '(EXAMPLE_PASSWORD)' : await testersPassword(backend.services)
    console.warn(`Development on a public address. Outbox and stand-ins ask for the password ${password}`)
  }
  if (settings.development) return console.log(`E-mails, SMS and pushes land in ${backend.url}outbox`)
  if (backend.url.startsWith('https:') && !settings.trustedProxies)
    console.warn('TRUSTED_PROXIES is not set: limits take everybody behind the proxy for one network.')
  if (!settings.mailWebhookUrl) console.warn('MAIL_WEBHOOK_URL is not set: no e-mail can be sent.')
  if (!settings.smsWebhookUrl) console.warn('SMS_WEBHOOK_URL is not set: no SMS can be sent.')
}

main().catch((error) => {
  console.error(`Tolvane could not start: ${error.message}`)
  process.exit(1)
})
