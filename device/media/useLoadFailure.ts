import { useEffect, useState } from 'react'
import { NetInfo } from '../phone/network'

/** Whether a picture has failed to load, and how to say that it has. A network that comes gives it another try. */
export function useLoadFailure(address: string | undefined): [hasFailed: boolean, onError: () => void] {
  const [failedAddress, setFailedAddress] = useState<string>()
  const hasFailed = address !== undefined && address === failedAddress
  useEffect(() => {
    if (!hasFailed) return
    return NetInfo.addListener(
      'change',
      (type) => type.toLowerCase() !== 'none' && setFailedAddress(undefined),
    ).remove
  }, [hasFailed])
  return [hasFailed, () => setFailedAddress(address)]
}
