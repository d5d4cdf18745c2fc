import type { IncomingMessage } from 'node:http'
import ipaddr from 'ipaddr.js'
import proxyAddress from 'proxy-addr'

/** Makes a function that names the network from which a request comes. Only trusted proxies are believed. */
export function networkReader(trustedProxies: string[] = []) {
  const isTrusted = proxyAddress.compile(trustedProxies)
  return (incoming: IncomingMessage): string => {
    const text = proxyAddress(incoming, isTrusted) ?? ''
    if (!ipaddr.isValid(text)) return 'unknown'
    const address = ipaddr.process(text)
    // One household may have a whole /48 of IPv6, which is 65,536 networks.
    return address.kind() === 'ipv6' ? address.toNormalizedString().split(':', 3).join(':') : String(address)
  }
}
