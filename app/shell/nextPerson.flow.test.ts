import { expect, onTestFinished, test } from 'vitest'
import { typeless } from '../../contract/values'
import { plainStore } from '../../device/storage/system/storage'
import { ownAddress } from '../../testing/accounts'
import { shownIn, startAppWithChats } from '../../testing/app/liveChats'
import { begunChat, inboxOf } from '../../testing/chats'
import { foundedGroup } from '../../testing/groups'
import { registeredPerson } from '../../testing/people'
import { addBlockUser } from '../account/me/blocking'
import { logout } from '../account/session/logout'
import { v2_getGroupLink } from '../data/shareLinks'
import { fetchAll } from '../deal/chats/itemChat'
import { NEW_SEARCH, searchAction } from '../search/searchAction'
import { getEntity } from '../store/entities/entitySelectors'
import { keptTexts } from '../store/storage/keptTexts'
import { openItemChat } from './links/destinations'
import { watchGroups } from './watchers/groups'

const asText = (value: unknown) =>
  JSON.stringify(value, (_, part) => (part instanceof Set || part instanceof Map ? [...part] : part))

const storedTexts = async () =>
  Promise.all((await plainStore.keys()).map(async (key) => [key, await plainStore.get(key)]))

test('after a logout no slice and no stored value holds anything private of the person', async () => {
  const email = ownAddress()
  const [me, nuisance] = await Promise.all([registeredPerson({ account: { email } }), registeredPerson()])
  const { seller, listing, write, chatId } = await begunChat({ buyer: me })
  await write(seller, 'The key is under the mat')
  const [[row], group] = await Promise.all([inboxOf(me), foundedGroup([me])])

  const { store, dispatch, getState } = await startAppWithChats(me)
  onTestFinished(watchGroups(store))
  await dispatch(openItemChat(typeless(chatId), 'notification', listing._id))
  await dispatch(fetchAll({ productTypedId: listing.id, topicTypedId: chatId }))
  await expect.poll(() => shownIn(chatId)).toContain('The key is under the mat')
  await expect.poll(() => getEntity(getState(), 'group', group.id)).not.toBeNull()
  await keptTexts.keep(chatId, 'Half a thought')
  await dispatch(addBlockUser(nuisance.id))
  dispatch(searchAction.search({ searchKeyword: 'engagement ring', options: NEW_SEARCH }))
  const secrets = {
    address: email,
    channel: me.login.priv_user.pubsub_channel,
    chat: typeless(chatId),
    inboxRow: row?._id,
    message: 'under the mat',
    draft: 'Half a thought',
    group: group.name,
    invitation: group.branch_path,
    groupLink: await v2_getGroupLink({ item: group }),
    blocked: nuisance.id,
    search: 'engagement ring',
  }

  /** The places that still hold a secret, by the secret's name. */
  async function findSecrets() {
    const places = Object.entries({ ...getState(), storage: await storedTexts() })
    const holding = (secret?: string | null) =>
      places.filter(([, held]) => secret && asText(held).includes(secret)).map(([name]) => name)
    const found = Object.entries(secrets).map(([name, secret]) => [name, holding(secret)] as const)
    return Object.fromEntries(found.filter(([, names]) => names.length > 0))
  }

  expect(Object.keys(await findSecrets())).toEqual(Object.keys(secrets))
  await dispatch(logout())
  expect(await findSecrets()).toEqual({})
  // The listing stays, since screens that are still sliding away draw it.
  expect(getEntity(getState(), 'product', listing.id)).not.toBeNull()
})
