import { appConfig } from '../../config/appConfig'

export const SHARE_TOLVANE_LINK = `${appConfig.tolvaneWebRootUrl}download`
export const TERMS_URL = `${appConfig.tolvaneWebRootUrl}uk/support/`

export const legalPageUrl = (name: string) => `${TERMS_URL}${name}?from=tolvaneapp`
