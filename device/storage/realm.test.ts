import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { switchDevice } from '../core/facility'
import { deleteDefaultRealm, RealmModule } from './realm'
import { type Filter, NO_LIMIT, type Row, type Sorting } from './realmRows'

/** A new launch: nothing in memory is left, the browser's stores are. */
const restart = () => switchDevice({})

const all = (table: string) => RealmModule.load(table, [], [], 0, NO_LIMIT)
const names = async () => (await all('category')).map((row) => row.name)
const category = (name: string, _id = name): Row => ({ _recordType: 'category', _id, name })

/** Makes the browser's store fail at the nth call of an operation. */
function failAt(operation: 'put' | 'clear', nth: number, fail: (store: IDBObjectStore) => void) {
  const real: (...args: never[]) => IDBRequest = IDBObjectStore.prototype[operation]
  let calls = 0
  vi.spyOn(IDBObjectStore.prototype, operation).mockImplementation(function (
    this: IDBObjectStore,
    ...args: unknown[]
  ) {
    const request = Reflect.apply(real, this, args)
    if (++calls === nth) fail(this)
    return request
  })
}
const abort = (store: IDBObjectStore) => store.transaction.abort()

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  restart()
})
afterEach(() => vi.restoreAllMocks())

describe('rows', () => {
  it('merges by key, and skips unknown columns and tables', async () => {
    await RealmModule.save([{ ...category('Toys', 'a'), category_order: 2, colour: 'red' }])
    await RealmModule.save([{ _recordType: 'unknown', _id: 'x' }, category('Games', 'a')])
    restart()
    expect(await all('category')).toEqual([{ ...category('Games', 'a'), category_order: 2 }])
    expect(await all('unknown')).toEqual([])
  })

  const byPrice = (isAscending: boolean): Sorting[] => [
    { key: 'price', isAscending },
    { key: '_id', isAscending: false },
  ]
  it.each<[Filter, Sorting[], number, number, string]>([
    [[], byPrice(true), 0, NO_LIMIT, 'dcba'],
    [[], byPrice(false), 1, 2, 'cb'],
    [['==', 'price', 5], byPrice(true), 0, 1, 'c'],
    [['!=', 'price', 5], byPrice(true), 0, 9, 'da'],
    [['<', 'price', 9], byPrice(true), 0, 9, 'cb'],
    [['AND', ['>=', 'price', 5], ['<=', '_id', 'b']], byPrice(true), 0, 9, 'ba'],
    [['>', 'price', 5], [], 0, 9, 'a'],
  ])(
    'loads and deletes by %j, sorted by %j, from %i, at most %i',
    async (filter, sortings, offset, limit, ids) => {
      const prices = { a: 9, b: 5, c: 5, d: null }
      await RealmModule.save(
        Object.entries(prices).map(([_id, price]) => ({ _recordType: 'product', _id, price })),
      )
      const loaded = await RealmModule.load('product', filter, sortings, offset, limit)
      expect(loaded.map((row) => row._id).join('')).toBe(ids)

      await RealmModule.deleteWithFilter('product', filter, sortings, offset, limit)
      restart()
      const left = (await all('product')).map((row) => row._id)
      expect(left).toEqual(Object.keys(prices).filter((id) => !ids.includes(id)))
    },
  )

  it('links a row by its key alone, and neither changes nor invents it', async () => {
    const place = (order: number, _id: string): Row => ({
      _recordType: 'productListSortOrder',
      _id: `place-${order}`,
      product: { _recordType: 'product', _id },
    })
    await RealmModule.save([
      { _recordType: 'product', _id: 'bike', price: 4, _ref_category: category('Toys') },
    ])
    await RealmModule.save([place(0, 'bike'), place(1, 'never-cached')])
    expect(await all('productListSortOrder')).toMatchObject([
      { product: { price: 4, _ref_category: { name: 'Toys' }, _ref_owner: null } },
      { product: null },
    ])
    await RealmModule.delete('product', 'bike')
    expect(await all('productListSortOrder')).toMatchObject([{ product: null }, { product: null }])
  })

  it('ends a circle of links', async () => {
    const rating = (_id: string, other?: Row): Row => ({
      _recordType: 'rating',
      _id,
      _ref_other_rating: other,
    })
    await RealmModule.save([rating('a', rating('b', rating('a')))])
    expect(await RealmModule.load('rating', ['==', '_id', 'a'], [], 0, 1)).toMatchObject([
      { _ref_other_rating: { _id: 'b', _ref_other_rating: null } },
    ])
  })
})

describe('when things go wrong', () => {
  it.each([
    ['is cut off', abort],
    [
      'is refused a row',
      () => {
        throw new Error('refused')
      },
    ],
  ])('keeps what it had when a save %s', async (_, fail) => {
    await RealmModule.save([category('old', 'a')])
    failAt('put', 2, fail)
    await expect(RealmModule.save([category('new', 'a'), category('b'), category('c')])).rejects.toThrow()
    expect(await names()).toEqual(['old'])
    restart()
    expect(await names()).toEqual(['old'])
  })

  it('wipes before it saves what comes next, although nobody waited', async () => {
    await Promise.all([
      RealmModule.save([category('first person')]),
      RealmModule.deleteAllObjects(),
      RealmModule.save([category('next person')]),
    ])
    restart()
    expect(await names()).toEqual(['next person'])
  })

  it('hides the rows after a failed wipe, and wipes them once at the next start', async () => {
    await RealmModule.save([category('private')])
    failAt('clear', 1, abort)
    await expect(RealmModule.deleteAllObjects()).rejects.toThrow()
    expect(await names()).toEqual([])

    restart()
    await RealmModule.save([category('later')])
    restart()
    expect(await names()).toEqual(['later'])
  })

  it('opens a fresh store after one that does not open was deleted', async () => {
    await new Promise((resolve) => {
      const request = indexedDB.open('tolvane-records', 99)
      request.onsuccess = () => resolve(request.result.close())
    })
    await expect(RealmModule.open()).rejects.toThrow()
    await deleteDefaultRealm()
    await RealmModule.save([category('fresh')])
    restart()
    expect(await names()).toEqual(['fresh'])
  })

  it('goes on in memory when told to', async () => {
    vi.spyOn(indexedDB, 'open').mockImplementation(() => {
      throw new Error('blocked')
    })
    await expect(RealmModule.open()).rejects.toThrow('blocked')
    await RealmModule.continueInMemory()
    await RealmModule.save([category('for now')])
    expect(await names()).toEqual(['for now'])
  })
})
