import { useEffect, useRef } from 'react'
import type { MessageKey } from '../i18n/translate'
import type { Thunk } from '../store/action'
import { store } from '../store/currentStore'
import { Page } from '../ui/pages/Page'
import { EmptyState } from '../ui/states/EmptyState'

/** The page of a route whose screen does not exist yet: its title, and a line that says so. */
export const unbuilt = <Params extends object>(mfKeyTitle: MessageKey, onOpen?: (params: Params) => Thunk) =>
  function UnbuiltPage(params: Params) {
    const opening = useRef(params)
    useEffect(() => {
      if (onOpen) store.dispatch(onOpen(opening.current))
    }, [])
    return (
      <Page mfKeyTitle={mfKeyTitle}>
        <EmptyState mfKeyText="interface.unbuilt_page" />
      </Page>
    )
  }
