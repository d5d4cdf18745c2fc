import type { ArgumentsOf, FunctionName, ReplyOf } from '../../../contract/functions'
import type { AnyRecord, RecordOf, RecordType } from '../../../contract/records'
import type { Asset, NoReply } from '../../../contract/values'
import type { Database, Query } from '../../../contract/wire/query'
import type { OnProgress } from '../../../device/core/fetchWithProgress'
import type { AsyncThunk } from '../../store/action'
import { mergeAsset } from '../../store/entities/assets'
import { backendClient, type DatabaseOperation } from './backendClient'
import { type RequestOptions, runRequestWithRetryAndAlert } from './requestRoad'

export const skygearLambdaAction = <Name extends FunctionName>(
  name: Name,
  args: ArgumentsOf<Name>,
  options?: RequestOptions,
): AsyncThunk<ReplyOf<Name>> =>
  runRequestWithRetryAndAlert((call) => backendClient.lambda(name, args, call), options)

export const skygearMakeRequestAction = (action: string, payload: object, options?: RequestOptions) =>
  runRequestWithRetryAndAlert((call) => backendClient.makeRequest(action, payload, call), options)

export function skygearDBAction<Type extends RecordType>(
  database: Database,
  operation: 'query',
  query: Query<Type>,
  options?: RequestOptions,
): AsyncThunk<RecordOf<Type>[]>
export function skygearDBAction<Saved extends AnyRecord>(
  database: Database,
  operation: 'save',
  record: Saved,
  options?: RequestOptions,
): AsyncThunk<Saved>
export function skygearDBAction(
  database: Database,
  operation: 'delete',
  record: AnyRecord,
  options?: RequestOptions,
): AsyncThunk<NoReply>
export function skygearDBAction(
  database: Database,
  operation: DatabaseOperation,
  subject: object,
  options?: RequestOptions,
): AsyncThunk<unknown> {
  return runRequestWithRetryAndAlert((call) => backendClient.database(database, operation, subject, call), {
    suppressErrorAlert: operation === 'query',
    ...options,
  })
}

export const skygearPublicDBQueryAction = <Type extends RecordType>(
  query: Query<Type>,
  options?: RequestOptions,
) => skygearDBAction('publicDB', 'query', query, options)

export const skygearPublicDBSaveAction = <Saved extends AnyRecord>(record: Saved, options?: RequestOptions) =>
  skygearDBAction('publicDB', 'save', record, options)

export const skygearPublicDBDeleteAction = (record: AnyRecord, options?: RequestOptions) =>
  skygearDBAction('publicDB', 'delete', record, options)

/** Gives the asset under the name and address that the back end chose, still with its local file. */
export const uploadAssetAction = (
  local: Asset,
  options?: RequestOptions & { onProgress?: OnProgress },
): AsyncThunk<Asset> =>
  runRequestWithRetryAndAlert(
    async (call) => mergeAsset(local, await backendClient.upload(local, call, options?.onProgress)),
    options,
  )
