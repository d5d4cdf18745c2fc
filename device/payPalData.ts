import { deviceState, facility, recordCall } from './facility'
import { uuid } from './ids'

const idOfThisRun = deviceState(() => uuid().replace(/-/g, ''))

export const PaypalMagnesModule = facility('PaypalMagnesModule', {
  async getClientMetaId() {
    recordCall('PaypalMagnesModule', 'getClientMetaId')
    return idOfThisRun()
  },
})
