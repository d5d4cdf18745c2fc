import type { DeepLinkParameters } from '../../contract/app'
import { isTypedId, type TypedId } from '../../contract/values'
import { sql } from '../database/sql'
import { jsonReply, redirect } from '../http/reply'
import type { Route } from '../http/router'
import { html } from '../pages/html'
import { page } from '../pages/page'
import { parametersOfCode } from './links'

const deadLinkPage = () =>
  page(
    'This link leads nowhere',
    html`<p>It may be incomplete, or have been replaced by a newer one. Ask for it again.</p>
      <a class="button" href="/">Open Tolvane</a>`,
    404,
  )

/** A browser keeps the fragment to itself, so an invitation's token reaches no server log. */
function toApp(root: string, parameters: DeepLinkParameters, { searchParams }: URL) {
  const campaign = {
    '~campaign': searchParams.get('utm_campaign'),
    '~channel': searchParams.get('utm_channel'),
  }
  const given = Object.entries({ ...parameters, ...campaign }).filter(([, value]) => value)
  return redirect(
    `${root}#${given.map(([name, value]) => `${name}=${encodeURIComponent(String(value))}`).join('&')}`,
  )
}

export const linkRoutes: Route[] = [
  {
    method: 'GET',
    path: '/.well-known/assetlinks.json',
    // Android asks for this list when the app is installed, and opens links in the app only if the list names it.
    async handle(_request, { settings }) {
      if (!settings.androidFingerprints) return undefined
      const target = {
        namespace: 'android_app',
        package_name: settings.androidPackage,
        sha256_cert_fingerprints: settings.androidFingerprints,
      }
      return jsonReply([{ relation: ['delegate_permission/common.handle_all_urls'], target }])
    },
  },
  {
    method: 'GET',
    path: '/s/:code',
    async handle({ params, url }, { database, settings }) {
      const [link] = await database.query<{ target: TypedId }>(
        sql`update short_link set visits = visits + 1 where code = ${params.code} returning target`,
      )
      if (!link) return deadLinkPage()
      // In the fragment the app would take a group for an invitation. From this address it only shows the group.
      if (isTypedId('group', link.target)) return redirect(`${settings.publicUrl}open/${link.target}`)
      return toApp(settings.publicUrl, { shareId: link.target }, url)
    },
  },
  {
    method: 'GET',
    path: '/l/:code',
    async handle({ params, url }, { database, settings }) {
      const parameters = await parametersOfCode(database, params.code)
      return parameters ? toApp(settings.publicUrl, parameters, url) : deadLinkPage()
    },
  },
]
