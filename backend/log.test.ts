import { expect, onTestFinished, test, vi } from 'vitest'
import { noted } from './log'
import { tellThePerson } from './refusals'
import { DEFAULT_HOME_PLACE } from './settings'

const settings = { port: 0, dataFolder: '', development: false, homePlace: DEFAULT_HOME_PLACE, publicUrl: '' }

test('a refusal leaves one line without its words, and nobody can fill the log or drown the others', async () => {
  const line = vi.spyOn(console, 'info').mockReturnValue()
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks())
  const refuse = (id: string, callId = 'a-call') => {
    const request = { headers: { 'x-call-id': callId }, url: new URL('http://app.test/api/fn') }
    const caller = { id, isAnonymous: false, state: 'active', session: '' } as const
    const run = () => Promise.reject(tellThePerson('Your password is secret'))
    return expect(noted({ settings }, request, 'tolvane:x', caller, run)).rejects.toThrow()
  }

  await refuse('ann')
  expect(line.mock.calls).toEqual([['tolvane:x was refused with 20011 to ann, call a-call']])
  await refuse('bob', 'a made-up\u001b[2J id')
  expect(line.mock.lastCall).toEqual(['tolvane:x was refused with 20011 to bob, a call without an id'])

  for (let time = 0; time < 100; time++) await refuse('ann')
  expect(line.mock.calls.length).toBeLessThan(20)
  await refuse('cleo')
  expect(line.mock.lastCall?.[0]).toContain('cleo')
  for (let person = 0; person < 1000; person++) await refuse(`visitor ${person}`)
  expect(line.mock.calls.length).toBeLessThan(100)
})
