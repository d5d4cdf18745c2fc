import { describe, expect, it } from 'vitest'
import { makeRecord, type RecordOf } from '../../../contract/records'
import { reference } from '../../../contract/values'
import { fromWire, toWire } from '../../../contract/wire/wire'
import {
  SAMPLE_DATE,
  sampleCategory,
  samplePicture,
  sampleProduct,
  sampleTopic,
  sampleUser,
} from '../../../testing/sampleRecords'
import { action, type PlainAction } from '../action'
import { ActionTypes } from '../actionTypes'
import { entities } from './entities'
import { entityActions as write } from './entityActions'
import * as read from './entitySelectors'

const { updateEntities } = write

const empty = { entities: entities(undefined, { type: 'start' }) }
const apply = (state: typeof empty, ...actions: PlainAction[]) => ({
  entities: actions.reduce(entities, state.entities),
})
const after = (...actions: PlainAction[]) => apply(empty, ...actions)

const product = reference('product', 'bike')
const person = (id: string) => reference('tolvane_user', id)
const people = (...ids: string[]) => ids.map((id) => person(id).id)

describe('tables', () => {
  it.each([
    ['a newer record', 1, false, 'second'],
    ['one of the same time', 0, false, 'second'],
    ['an older one', -1, false, 'first'],
    ['an older one, unconditionally', -1, true, 'second'],
  ])('given %s', (_, later, unconditional, name) => {
    const second = sampleProduct('bike', { name: 'second', updatedAt: new Date(+SAMPLE_DATE + later) })
    const state = after(
      updateEntities([sampleProduct('bike', { name: 'first' }), null]),
      updateEntities([second], { unconditional }),
    )
    expect(read.getEntity(state, 'product', 'bike')?.name).toBe(name)
  })

  it('stores included records of any depth in their own tables', () => {
    const state = after(updateEntities([sampleTopic('t'), sampleCategory('first', -1)]))
    expect(read.getEntity(state, 'product', 'product/bike')?.$transient).toEqual({ distance: 120 })
    expect(read.getEntityByTypedId(state, 'tolvane_user/buyer')?._id).toBe('buyer')
    expect(read.getEntity(state, 'tolvane_user', 'a_user/buyer')).toBeNull()
    expect(read.getCategories(state).map(({ _id }) => _id)).toEqual(['first', 'sports'])
  })

  it('leaves identical whatever did not change', () => {
    const topic = (counterValue: number) =>
      fromWire(toWire(sampleTopic('t', { counterValue, sent_normal_message: true }))) as RecordOf<'topic'>
    const before = after(updateEntities([topic(0)]))
    expect(apply(before, updateEntities([topic(0)])).entities).toBe(before.entities)

    const { table, index } = apply(before, updateEntities([topic(5)])).entities
    expect(table.topic?.get('t')?.counterValue).toBe(5)
    expect(table.product).toBe(before.entities.table.product)
    expect(index).toBe(before.entities.index)
  })

  it('keeps the local file of a picture until another file is chosen', () => {
    const file = (url: string) => ({ url, name: url, type: 'image/png', size: 1 })
    const pictured = (name: string, uri?: string) =>
      updateEntities([
        sampleProduct('bike', {
          firstProductImage: { ...samplePicture(name), file: uri ? file(uri) : undefined },
        }),
      ])
    const picture = (...actions: PlainAction[]) =>
      read.getEntity(after(...actions), 'product', 'bike')?.firstProductImage
    expect(picture(pictured('local', 'a'), pictured('sent'))).toEqual({
      ...samplePicture('sent'),
      file: file('a'),
    })
    expect(picture(pictured('local', 'a'), pictured('other', 'b'))?.file).toEqual(file('b'))
  })

  it.each([
    [sampleUser('u'), { displayFirstName: 'Ada', displayFullName: 'Ada L.' }],
    [sampleUser('u', { shop_name: 'Shop' }), { displayFirstName: 'Shop', displayFullName: 'Shop' }],
    [sampleUser('u', { is_snoozed: undefined }), { is_snoozed: true }],
    [
      sampleUser('u', { is_shutdown: true, shop_name: 'Shop' }),
      {
        displayFullName: 'Former Zuvirodu',
        shop_name: null,
        dealCount: 0,
        email_verified: false,
        profilePic: { url: 'https://files.example/assets/defaultProfilePic.v4.png' },
      },
    ],
    [
      sampleProduct('p', { is_shutdown: true }),
      {
        name: 'Removed Listing',
        price: null,
        geo: null,
        firstProductImage: { url: 'https://files.example/assets/dummy-product.png' },
      },
    ],
    [sampleProduct('p', { $record_type: 'mutual_aid' }), { fromMutualAid: true }],
    [
      makeRecord('group', 'g', { name: 'G', member_count: 1, is_default_image: false }),
      { is_default_image: false, invite_only: false },
    ],
  ])('applies the rules of its type to record %#', (record, shown) => {
    const state = after(updateEntities([sampleUser('u', { is_snoozed: true }), record]))
    expect(read.getEntityByTypedId(state, record.id)).toMatchObject(shown)
  })

  it('shows a guess to optimistic readers only, and only until it is removed', () => {
    const key = { productTypedId: product.id, buyerTypedId: person('buyer').id }
    const guess = sampleTopic('t', { sold: true, sent_normal_message: true })
    const unconfirmed = after(write.updateOptimisticEntities([guess]))
    expect(read.getOptimisticTopicByCompositeKey(unconfirmed, key).entity).toBeNull()
    expect(read.getProductTypedIdToMessagedBuyerTypedIds(unconfirmed, product.id)).toEqual(people('buyer'))

    const during = apply(unconfirmed, updateEntities([sampleTopic('t')]))
    expect(read.getEntity(during, 'topic', 't')?.sold).toBe(false)
    expect(read.getOptimisticTopicByCompositeKey(during, key)).toMatchObject({
      entity: { sold: true },
      isOptimisitic: true,
    })
    expect(
      read.getOptimisticEntityByTypedId(apply(during, write.removeOptimisticEntities([guess])), guess.id),
    ).toMatchObject({ entity: { sold: false }, isOptimisitic: false })
  })
})

describe('indexes', () => {
  const membership = (group: string, user: string) =>
    makeRecord('group_tolvane_user', group + user, {
      group: reference('group', group),
      tolvane_user: person(user),
      role: 'member',
    })
  const teams = (state: typeof empty) =>
    Object.entries(read.getProductTypedIdToGroupToTolvaneUserTypedId(state, product.id)).map(
      ([group, members]) => [group, ...members.toArray()],
    )

  it('finds inbox rows, group chats and direct chats', () => {
    const row = { feed_type: 'normal', cached_message_count: 0, is_archived: false } as const
    const topic = reference('topic', 't')
    const group = reference('group', 'g')
    const state = after(
      updateEntities([
        makeRecord('chat_feed', 'f', { ...row, topic, branch_path: '/x' }),
        makeRecord('chat_feed', 'f', { ...row, topic, branch_path: '' }),
        makeRecord('chat_feed', 'gf', { ...row, group, group_topic: reference('group_topic', 'gt') }),
        makeRecord('group_topic', 'gt', { group }),
        makeRecord('direct_topic', 'd', { left_tolvane_user: person('a'), right_tolvane_user: person('b') }),
      ]),
    )
    expect(read.getChatFeedTypedIdByChatTypedId(state, topic.id)).toBe('chat_feed/f')
    expect(read.getChatFeedTypedIdByChatTypedId(state, 'group_topic/gt')).toBe('chat_feed/gf')
    expect(read.getTopicTypedIdToBranchPath(state, topic.id)).toBe('/x')
    expect(read.getGroupTopicByGroupTypedId(state, group.id)?._id).toBe('gt')
    const pair = { firstTolvaneUserTypedId: person('b').id, secondTolvaneUserTypedId: person('a').id }
    expect(read.getDirectTopicByCompositeKey(state, pair)?._id).toBe('d')
  })

  it('keeps likes by person, and a new liker first and once', () => {
    const state = after(
      write.updateProductsLikedByUser('me', { bike: 1 }),
      write.updateProductsLikedByUser('me', { lamp: true }),
      ...['a', 'b', 'me', 'me'].map((id) => write.addMeToProductLikedUsers(product.id, id)),
      write.removeMeFromProductLikedUsers(product.id, 'b'),
    )
    const likes = (id: string) =>
      read.getIsProductLikedByMe(state, { productTypedId: product.id, privUserTypelessId: id })
    expect([likes('me'), likes('other')]).toEqual([true, false])
    expect(read.getProductLikedUserIdsByProductTypedId(state, product.id)).toEqual(people('me', 'a'))
  })

  it('appends, replaces and removes the team members of a listing', () => {
    const ofChat = (...groupTolvaneUsers: ReturnType<typeof membership>[]) => ({
      groupTolvaneUsers,
      topicTypedId: reference('topic', 't').id,
    })
    const first = after(
      updateEntities([sampleTopic('t')]),
      write.appendProductGroupTolvaneUsers(ofChat(membership('g', 'a'), membership('g', 'b'))),
    )
    const appended = apply(first, write.appendProductGroupTolvaneUsers(ofChat(membership('g', 'a'))))
    expect(teams(first)).toEqual([['group/g', ...people('a', 'b')]])
    expect(teams(appended)).toEqual([['group/g', ...people('b', 'a')]])
    expect(apply(first, write.updateProductGroupTolvaneUsers(ofChat())).entities).toBe(first.entities)

    const replaced = apply(
      first,
      write.updateProductGroupTolvaneUsers(ofChat(membership('h', 'c'), membership('i', 'd'))),
      write.removeProductGroupTolvaneUsers({ productTypedId: product.id, groupTypedId: 'group/i' }),
    )
    expect(teams(replaced)).toEqual([['group/h', ...people('c')]])
  })

  it('tells who else takes part in an item chat', () => {
    const member = (topic: string, user: string) =>
      makeRecord('topic_tolvane_user', topic + user, {
        topic: reference('topic', topic),
        tolvane_user: person(user),
        invited_by: person('buyer'),
      })
    const state = after(
      updateEntities([sampleTopic('t')]),
      write.appendTopicTolvaneUsers('topic/t', [member('t', 'gone')]),
      write.updateTopicTolvaneUsers([member('u', 'b'), member('t', 'a'), member('u', 'c')]),
    )
    expect(read.getTopicMemberTypedIds(state, 'topic/t')).toEqual(people('a'))
    expect(read.getTopicMemberTypedIds(state, 'topic/u')).toEqual(people('b', 'c'))
    expect(read.getTopicInvitedBy(state, 'topic/t', person('a').id)).toBe(person('buyer').id)

    const left = apply(state, write.removeTopicTolvaneUsers('topic/t', person('a').id))
    const withTeam = apply(left, write.updateTeamMemberCount({ [product.id]: 2 }))
    expect([state, left, withTeam].map((it) => read.getTopicIsMultiple(it, 'topic/t'))).toEqual([
      true,
      false,
      true,
    ])
  })

  it('takes in a whole item chat, and the same again without a change', () => {
    const fetched = action(ActionTypes.DID_FETCH_ITEM_CHAT_ALL, {
      meTolvaneUserTypelessId: 'me',
      blockedUsers: [],
      knownBlocks: { blockedUsers: [], blockedBy: [] },
      isProductLikedByMe: true,
      isProductPromoted: false,
      chatFeedBranchPath: '/x',
      product: sampleProduct('bike'),
      topic: sampleTopic('t'),
      productPromotion: makeRecord('product_promotion', 'boost', {
        product,
        plan: reference('product_promotion_plan', 'week'),
        type: 1,
        expiry_date: SAMPLE_DATE,
      }),
      groups: [],
      groupTolvaneUsers: [membership('g', 'a')],
      productImages: [
        makeRecord('productImage', 'i', {
          product,
          order: 0,
          image: samplePicture('i'),
          width: 1,
          height: 1,
        }),
      ],
      productKeywords: [
        makeRecord('product_keyword', 'k', { product, keyword: reference('keyword', 'red') }),
      ],
      productLikes: [makeRecord('product_like', 'l', { product, tolvane_user: person('a') })],
      productTeams: [makeRecord('product_team', 'pt', { product, group: reference('group', 'g') })],
      tolvaneUsers: [],
    })
    const state = after(fetched)
    expect(read.getProductLikedUserIdsByProductTypedId(state, product.id)).toEqual(people('me', 'a'))
    expect(read.getProductTypedIdToGroupTypedIds(state, product.id)).toEqual(['group/g'])
    expect(read.getProductPromotionByProductTypedId(state, product.id)?._id).toBe('boost')
    expect(read.getTopicTypedIdToBranchPath(state, 'topic/t')).toBe('/x')
    expect(teams(state)).toEqual([['group/g', ...people('a')]])
    expect(state.entities.index.productIdToProductImageIds.get('bike')).toEqual({ 0: 'i' })
    expect(state.entities.index.productIdToKeywordIds.get('bike')).toEqual(['keyword/red'])
    expect(apply(state, fetched).entities).toBe(state.entities)
  })
})
