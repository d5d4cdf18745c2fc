import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { makeRecord, type RecordOf } from '../../contract/records'
import { records } from '../../testing/backstage'
import { anonymousPerson, type Person, refusal, registeredPerson } from '../../testing/people'
import { referenceTo, storedGroup, storedListing } from '../../testing/storedRecords'

const isRefused = (request: Promise<unknown>) => expect(request).rejects.toMatchObject(refusal('NotAllowed'))

async function groupOfTwo(is_public = false) {
  const [admin, member] = await Promise.all([registeredPerson(), registeredPerson()])
  const { group, memberships } = await storedGroup([admin, member], { is_public })
  const [ofAdmin, ofMember] = memberships as [RecordOf<'group_tolvane_user'>, RecordOf<'group_tolvane_user'>]
  return { admin, member, group, ofAdmin, ofMember }
}

const newMembership = (group: RecordOf<'group'>, { reference }: Person) =>
  makeRecord('group_tolvane_user', randomUUID(), {
    group: referenceTo(group),
    tolvane_user: reference,
    role: 'admin',
  })

test('every change raises the time of a record, unless it is told to stay', async () => {
  const ahead = new Date(Date.now() + 60_000)
  const stored = await records.insert('nps_survey', { rating: 1, comment: 'Hm' }, { createdAt: ahead })
  const changed = await records.update(stored, { rating: 2 }, { remove: ['comment'] })
  const kept = await records.update(stored, { rating: 3 }, { updatedAt: stored.updatedAt })

  expect(changed.updatedAt.getTime()).toBe(ahead.getTime() + 1)
  expect(changed).not.toHaveProperty('comment')
  expect(kept).toMatchObject({ rating: 3, createdAt: ahead, updatedAt: changed.updatedAt })
})

test('what is not listed cannot be saved or deleted, not even by its owner', async () => {
  const owner = await registeredPerson()
  const listing = await storedListing(owner)
  await isRefused(owner.save({ ...listing, price: 1 }))
  await isRefused(owner.delete(listing))
  await isRefused(owner.save({ ...owner.login.priv_user, is_internal_user: true }))
})

test('an admin changes name and description of a group, and nothing else', async () => {
  const { admin, member, group } = await groupOfTwo()
  const changed = { ...group, name: 'Spades', is_public: true, member_count: 99 }

  await isRefused(member.save(changed))
  expect(await admin.save(changed)).toMatchObject({ name: 'Spades', is_public: false, member_count: 2 })
})

test('members mute for themselves, admins give roles', async () => {
  const { admin, member, ofAdmin, ofMember } = await groupOfTwo()
  const mute_until = new Date('2040-01-01')

  await isRefused(member.save({ ...ofMember, role: 'admin' }))
  await isRefused(member.save({ ...ofAdmin, mute_until }))
  await isRefused(member.delete(ofAdmin))
  await member.save({ ...ofMember, mute_until })
  expect(
    await admin.save({ ...ofMember, role: 'admin', mute_until: null, tolvane_user: admin.reference }),
  ).toMatchObject({
    role: 'admin',
    mute_until,
    tolvane_user: member.reference,
  })
  // The new admin mutes from a copy that still says "member".
  expect(await member.save({ ...ofMember, mute_until: null })).toMatchObject({
    role: 'admin',
    mute_until: null,
  })
})

test('an account joins a public group, once, as a plain member, and leaves it', async () => {
  const [{ group }, { group: closed }] = await Promise.all([groupOfTwo(true), groupOfTwo()])
  const [person, anonymous] = await Promise.all([registeredPerson(), anonymousPerson()])
  const state = async () => [
    (await records.require('group', group.id)).member_count,
    (await person.query('chat_feed')).length,
  ]

  await isRefused(person.save(newMembership(closed, person)))
  await isRefused(person.save(newMembership(group, anonymous)))
  await isRefused(anonymous.save(newMembership(group, anonymous)))
  const join = () => person.save(newMembership(group, person))
  const [joined, again] = await Promise.all([join(), join()])
  expect(joined).toMatchObject({ _id: again._id, role: 'member' })
  expect(await state()).toEqual([3, 1])

  await person.delete(joined)
  expect(await state()).toEqual([2, 0])
})

test('a blocked member is out and cannot come back', async () => {
  const { admin, member, group, ofMember } = await groupOfTwo(true)
  const blockOf = ({ reference }: Person) =>
    makeRecord('group_blocked_tolvane_user', randomUUID(), {
      group: referenceTo(group),
      tolvane_user: reference,
    })

  await isRefused(member.save(blockOf(admin)))
  await admin.save(blockOf(member))
  expect(await records.get('group_tolvane_user', ofMember.id)).toBeUndefined()
  await isRefused(member.save(newMembership(group, member)))
})

test('a report is made once, by its sender, for support alone', async () => {
  const [reporter, other] = await Promise.all([anonymousPerson(), registeredPerson()])
  const support = await registeredPerson({ account: { is_internal_user: true } })
  const access = [{ public: true, level: 'write' as const }]
  const report = makeRecord('flaggedUser', randomUUID(), {
    user: other.reference,
    reason: 'Spam',
    ownerID: other.id,
    access,
  })

  await reporter.save(report)
  await reporter.save({ ...report, reason: 'Changed' })
  await isRefused(other.save(report))
  expect(await other.query('flaggedUser', { _id: report._id })).toEqual([])
  expect(await support.query('flaggedUser', { _id: report._id })).toMatchObject([
    { reason: 'Spam', ownerID: reporter.id, access },
  ])
})
