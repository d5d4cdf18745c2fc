/** Reads one member of the address's fragment and takes it out, so that a reload does not find it again. */
export function takeFromFragment(name: string) {
  const members = new URLSearchParams(location.hash.slice(1))
  const value = members.get(name)
  if (value === null) return null
  members.delete(name)
  const address = new URL(location.href)
  address.hash = members.toString()
  history.replaceState(history.state, '', address)
  return value
}
