import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { type AnyRecord, makeRecord } from '../../../contract/records'
import { reference, type TypedId } from '../../../contract/values'
import { installTestDevice } from '../../../device/testing'
import { sampleCategory, sampleProduct, sampleTopic, sampleUser } from '../../../testing/sampleRecords'
import { createAppStore } from '../../shell/createAppStore'
import { store } from '../../store/currentStore'
import { getCategories, getEntity } from '../../store/entities/entitySelectors'
import { backendClient } from '../road/backendClient'
import { recordQuery } from '../road/recordQuery'
import { DirectTopicFetcher, MessageFetcher, TopicFetcher } from './chatFetchers'
import { LocalDatabase } from './LocalDatabase'
import { CategoryQuery, ProductQuery } from './listingFetchers'
import { type FetchOptions, RecordFetcher } from './RecordFetcher'

const { FetchPolicyLazy, FetchPolicyLocalOnly, FetchPolicyRemoteOnly } = RecordFetcher
const lazy = { fetchPolicy: FetchPolicyLazy } as const

// These tests are about when the back end is asked at all, so its answers are scripted and counted.
const backendAnswers = (...records: AnyRecord[]) =>
  vi.spyOn(backendClient, 'database').mockResolvedValue(records)

const query = recordQuery('category', { sort: [['category_order', 'asc']] })
const ids = (records: readonly AnyRecord[]) => records.map(({ _id }) => _id).join(' ')
const inTables = () => ids(getCategories(store.getState()))
const onDevice = async () => ids(await LocalDatabase.loadSkygearRecord(query))

beforeEach(() => {
  installTestDevice()
  createAppStore()
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('policies', () => {
  it.each<[FetchOptions<'category'>, result: string, tables: string, device: string]>([
    [{}, 'remote', 'local remote', 'local remote'],
    [{ fetchPolicy: FetchPolicyLocalOnly }, 'local', 'local', 'local'],
    [{ fetchPolicy: FetchPolicyRemoteOnly }, 'remote', 'remote', 'local remote'],
    [lazy, 'local', 'local', 'local'],
    [{ cachePolicy: RecordFetcher.CachePolicyDoNotCache }, 'remote', 'local remote', 'local'],
    [{ stateStorePolicy: RecordFetcher.StateStorePolicyUpsertRemote }, 'remote', 'remote', 'local remote'],
    [{ stateStorePolicy: RecordFetcher.StateStorePolicyUpsertLocal }, 'remote', 'local', 'local remote'],
    [{ stateStorePolicy: 0 }, 'remote', 'local remote', 'local remote'],
  ])('%j', async (options, ...expected) => {
    await LocalDatabase.saveSkygearRecord(sampleCategory('local', 1))
    const asked = backendAnswers(sampleCategory('remote', 2))
    const result = ids(await new RecordFetcher().fetchWithSkygearQuery(query, options))
    expect([result, inTables(), await onDevice()]).toEqual(expected)
    expect(asked).toHaveBeenCalledTimes(result === 'remote' ? 1 : 0)
  })

  it('shows what the device has before a failing back end fails the call', async () => {
    vi.useFakeTimers()
    await LocalDatabase.saveSkygearRecord(sampleCategory('local'))
    backendAnswers().mockRejectedValue(new Error('down'))
    const seen: string[] = []
    const fetching = new RecordFetcher().fetchWithSkygearQuery(query, {
      onLocalDatabaseResults: () => seen.push(inTables()),
      onRemoteResults: () => seen.push('remote'),
    })
    await Promise.all([expect(fetching).rejects.toThrow('down'), vi.advanceTimersByTimeAsync(5000)])
    expect(seen).toEqual(['local'])
  })
})

describe('fetchers', () => {
  it('waits for the categories at the first launch, and later refreshes them behind', async () => {
    backendAnswers(sampleCategory('toys', 1))
    expect(ids(await new CategoryQuery().fetchCategories())).toBe('toys')
    backendAnswers(sampleCategory('toys', 1), sampleCategory('new', 2))
    expect(ids(await new CategoryQuery().fetchCategories())).toBe('toys')
    await expect.poll(inTables).toBe('toys new')
  })

  it('asks again for a chat that the device holds without its listing, and then no more', async () => {
    await LocalDatabase.saveSkygearRecord(sampleTopic('t', { $transient: {} }))
    const asked = backendAnswers(sampleTopic('t'))
    const fetcher = new TopicFetcher()
    expect(await fetcher.loadIntoStoreByIdFromLocalOnly('t')).toBe(false)
    expect(await fetcher.fetchById('t', lazy)).toEqual(sampleTopic('t'))
    expect(await fetcher.loadIntoStoreByIdFromLocalOnly('t')).toBe(true)
    await fetcher.fetchById('t', lazy)
    expect(asked).toHaveBeenCalledOnce()
  })

  it('answers null for a listing that nobody has, after one query', async () => {
    const asked = backendAnswers()
    expect(await new ProductQuery().fetchProductById('gone', {}, lazy)).toBeNull()
    expect(asked).toHaveBeenCalledOnce()
  })

  it('stores a listing whatever the options say, and fails when its like cannot be told', async () => {
    backendAnswers(sampleProduct('bike'))
    vi.spyOn(backendClient, 'lambda').mockResolvedValue({ error: 'no likes today' })
    const options = { stateStorePolicy: RecordFetcher.StateStorePolicyUpsertLocal }
    await expect(new ProductQuery().fetchProductById('bike', {}, options)).rejects.toThrow('no likes today')
    expect(getEntity(store.getState(), 'product', 'bike')).not.toBeNull()
  })

  it('finds the direct chat of two people in either order', async () => {
    const [a, b] = [reference('tolvane_user', 'a'), reference('tolvane_user', 'b')]
    const asked = backendAnswers(
      makeRecord('direct_topic', 'd', { left_tolvane_user: a, right_tolvane_user: b }),
    )
    const find = async (
      firstTolvaneUserTypedId: TypedId<'tolvane_user'>,
      secondTolvaneUserTypedId: TypedId<'tolvane_user'>,
    ) =>
      ids(
        await new DirectTopicFetcher().fetchByCompositeKey({
          firstTolvaneUserTypedId,
          secondTolvaneUserTypedId,
        }),
      )
    expect([await find(a.id, b.id), await find(b.id, a.id)]).toEqual(['d', 'd'])
    expect(asked).toHaveBeenCalledOnce()
  })

  it('pages back on the device through the messages that the back end sent', async () => {
    const message = (id: string, time: number, chat = 'g') =>
      makeRecord('message', id, {
        type: 'text',
        group_topic: reference('group_topic', chat),
        createdAt: new Date(time),
      })
    await LocalDatabase.saveSkygearRecords([{ ...message('b', 2), hasError: true }, message('x', 1, 'other')])
    vi.spyOn(backendClient, 'lambda').mockResolvedValue({
      messages: [message('c', 3), message('b', 2), message('a', 1)],
      tolvane_users: [sampleUser('sender')],
      products: [],
      ratings: [],
    })
    const page = { chatTypedId: 'group_topic/g', limit: 20 } as const
    await new MessageFetcher().fetchMessages({ ...page, fromRemote: true })
    expect(await new MessageFetcher().fetchMessages({ ...page, createdAt: new Date(3) })).toMatchObject([
      { _id: 'b', hasError: false },
      { _id: 'a' },
    ])
    expect(getEntity(store.getState(), 'tolvane_user', 'sender')).not.toBeNull()
  })
})
