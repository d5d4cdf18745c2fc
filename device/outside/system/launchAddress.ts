let launch: URL | undefined

/** The browser's address now. Its fragment may hold a token, so that leaves the address bar once read. */
export function takeAddress() {
  const address = new URL(location.href)
  if (address.hash) history.replaceState(history.state, '', address.pathname + address.search)
  return address
}

export function launchAddress() {
  launch ??= takeAddress()
  return launch
}
