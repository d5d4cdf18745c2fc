import { useEffect } from 'react'

let count = 0

/** Mounted by a page or a dialog for as long as it holds entries that leaving would lose. */
export function UnsavedEntries() {
  useEffect(() => {
    count++
    return () => void count--
  }, [])
  return null
}

export const hasUnsavedEntries = () => count > 0
