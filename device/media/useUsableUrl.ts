import { useEffect, useState } from 'react'
import { usableUrl } from '../storage/files'

/** A browser's local address from before a reload has to be renewed; until then there is none. */
export function useUsableUrl(url: string | undefined) {
  const [renewed, setRenewed] = useState<Record<string, string>>({})
  const isLocal = url?.startsWith('blob:')
  useEffect(() => {
    if (url && isLocal) usableUrl(url).then((usable) => setRenewed((known) => ({ ...known, [url]: usable })))
  }, [url, isLocal])
  return url && isLocal ? renewed[url] : url
}
