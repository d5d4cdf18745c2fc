/** An address taken apart by one rule on all platforms, whose own parsers differ over an app's scheme. */
export function parseAddress(address: string) {
  const [, scheme = '', host = '', path = '', query = '', fragment = ''] =
    /^([a-z][a-z\d+.-]*):(?:\/\/([^/\\?#]*))?([^?#]*)(?:\?([^#]*))?(?:#(.*))?$/is.exec(address) ?? []
  return {
    scheme: scheme.toLowerCase(),
    host: host.toLowerCase(),
    path,
    query: Object.fromEntries(new URLSearchParams(query)),
    fragment: Object.fromEntries(new URLSearchParams(fragment)),
  }
}

export function isWebAddress(address: string) {
  const { scheme, host } = parseAddress(address)
  return (scheme === 'http' || scheme === 'https') && host !== ''
}

const RETURNS = ['return_connect', 'return_create_order', 'return_signin'] as const

/** Which kind of visit to the browser ends at this address, if any. */
export function returnOf(address: string) {
  const { host, path } = parseAddress(address)
  return RETURNS.find((name) => host === name || path === `/${name}`)
}
