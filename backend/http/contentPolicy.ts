import type { RunningSettings } from '../context'

/** The other origins from which the app's page may load, as the settings need them. */
function outsideOrigins({ appAddresses = [], mapTiles, google, facebook }: RunningSettings): string[] {
  return [
    // Map tiles, another back end, the service for crash reports. `{s}` stands for several hosts.
    ...[...appAddresses, mapTiles?.url ?? ''].flatMap((address) => {
      const [, scheme, host] = /^(https?):\/\/(?:[^/@]*@)?([^/]+)/.exec(address) ?? []
      return host ? `${scheme}://${host.replace(/^\{\w+\}/, '*')}` : []
    }),
    // The picture of somebody who signs up.
    ...(google ? ['https://*.googleusercontent.com'] : []),
    ...(facebook ? ['https://*.fbsbx.com', 'https://*.fbcdn.net', 'https://graph.facebook.com'] : []),
  ]
}

/** The one list of what pages may load, for the app's page and the back end's own. */
function contentPolicy(settings: RunningSettings): string {
  const { origin } = new URL(settings.publicUrl)
  const data = [...new Set(["'self'", origin, ...outsideOrigins(settings)])].join(' ')
  return Object.entries({
    'default-src': "'self'",
    // Scripts stand in files only, so a script that somebody slips into a page does not run.
    'script-src': "'self'",
    'style-src': "'self' 'unsafe-inline'",
    'font-src': "'self' data:",
    'img-src': `${data} blob: data:`,
    'media-src': `${data} blob: data:`,
    'connect-src': `${data} ${origin.replace('http', 'ws')} blob: data:`,
    'worker-src': "'self' blob:",
    // The app shows sellers' own sites and the terms in a frame without rights.
    'frame-src': "'self' https: http:",
    'frame-ancestors': ["'self'", ...(settings.appOrigins ?? [])].join(' '),
    'form-action': "'self'",
    'base-uri': "'none'",
    'object-src': "'none'",
  })
    .map(([kind, sources]) => `${kind} ${sources}`)
    .join('; ')
}

/** The headers of every page. Those that a page sets itself win over them. */
export const pageHeaders = (settings: RunningSettings): Record<string, string> => ({
  'Content-Security-Policy': contentPolicy(settings),
  // Map servers ask who shows their tiles.
  'Referrer-Policy': 'strict-origin-when-cross-origin',
})

export const everyReplysHeaders = ({ publicUrl }: RunningSettings): Record<string, string> => ({
  'X-Content-Type-Options': 'nosniff',
  ...(publicUrl.startsWith('https:') && { 'Strict-Transport-Security': 'max-age=31536000' }),
})
