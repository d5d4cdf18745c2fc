import type { IncomingMessage } from 'node:http'
import ipaddr from 'ipaddr.js'
import proxyAddress from 'proxy-addr'

/** The answered function names the network that a request comes from. Only trusted proxies are believed. */
export function networkReader(trustedProxies: string[] = []) {
  const isTrusted = proxyAddress.compile(trustedProxies)
  return (incoming: IncomingMessage): string => {
    const text = proxyAddress(incoming, isTrusted) ?? ''
    if (!ipaddr.isValid(text)) return 'unknown'
    const address = ipaddr.process(text)
    // A household may have 65,536 networks of IPv6, all within a /48.
    return address.kind() === 'ipv6' ? address.toNormalizedString().split(':', 3).join(':') : String(address)
  }
}
