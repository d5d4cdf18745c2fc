import { deviceState, facility, recordCall } from '../core/facility'
import { uuid } from '../core/ids'

const idOfThisRun = deviceState(() => uuid().replace(/-/g, ''))

export const PaypalMagnesModule = facility('PaypalMagnesModule', {
  async getClientMetaId() {
    recordCall('PaypalMagnesModule', 'getClientMetaId')
    return idOfThisRun()
  },
})
