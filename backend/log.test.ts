import { expect, onTestFinished, test, vi } from 'vitest'
import { BadAnswer, logFailure, noted } from './log'
import { tellThePerson } from './refusals'

const NOON = new Date('2026-03-01T12:00:00Z')
const settings = { development: false }

test('a refusal leaves one line without its words, and nobody can fill the log or drown the others', async () => {
  const line = vi.spyOn(console, 'info').mockReturnValue()
  vi.useFakeTimers({ now: NOON })
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks())
  const refuse = (id: string, callId = 'a-call') => {
    const request = { headers: { 'x-call-id': callId }, url: new URL('http://app.test/api/fn') }
    const run = () => Promise.reject(tellThePerson('Your password is secret'))
    return expect(noted({ settings }, request, 'tolvane:x', { id }, run)).rejects.toThrow()
  }

  await refuse('ann')
  expect(line.mock.calls).toEqual([
    ['2026-03-01T12:00:00.000Z tolvane:x was refused with 20011 to ann, call a-call'],
  ])
  await refuse('bob', 'a made-up\u001b[2J id')
  expect(line.mock.lastCall).toEqual([
    '2026-03-01T12:00:00.000Z tolvane:x was refused with 20011 to bob, a call without an id',
  ])

  for (let time = 0; time < 100; time++) await refuse('ann')
  expect(line.mock.calls.length).toBeLessThan(20)
  await refuse('cleo')
  expect(line.mock.lastCall?.[0]).toContain('cleo')
  for (let person = 0; person < 1000; person++) await refuse(`visitor ${person}`)
  expect(line.mock.calls.length).toBeLessThan(100)
})

test('an outage takes one line, whoever meets it, and one when it has ended', () => {
  vi.useFakeTimers({ now: NOON })
  const written = vi.spyOn(console, 'error').mockReturnValue()
  onTestFinished(() => void vi.useRealTimers().restoreAllMocks())
  const refused = Object.assign(new Error('connect ECONNREFUSED 10.0.0.1:5432'), { address: '10.0.0.1' })
  for (let second = 0; second < 90; second++) {
    logFailure(
      'A request',
      second % 2 ? new AggregateError([refused]) : new TypeError('failed', { cause: refused }),
    )
    vi.advanceTimersByTime(1000)
  }
  logFailure('Another thing', new Error('A fault'))
  vi.advanceTimersByTime(60_000)

  expect(written.mock.calls).toEqual([
    ['2026-03-01T12:00:00.000Z Failed: connect ECONNREFUSED 10.0.0.1:5432'],
    [expect.stringMatching(/^2026-03-01T12:01:30.000Z Failed: Another thing: Error: A fault\n +at /)],
    ['2026-03-01T12:02:29.000Z Quiet again after 89 more failures: connect ECONNREFUSED 10.0.0.1:5432'],
  ])
})

test('a service that does not answer, or only that it cannot, takes one line, which names it', () => {
  const written = vi.spyOn(console, 'error').mockReturnValue()
  onTestFinished(() => void vi.restoreAllMocks())
  for (const place of ['one', 'another']) {
    logFailure(place, new BadAnswer('The gateway', 503))
    const error = new DOMException('The operation was aborted due to timeout', 'TimeoutError')
    Object.defineProperty(error, 'stack', { value: `TimeoutError\n    at ${place}` })
    logFailure('The geocoder', error)
  }
  const reset = Object.assign(new Error('read ECONNRESET'), { syscall: 'read' })
  logFailure('Delivering a mail', new TypeError('fetch failed', { cause: reset }))
  expect(written.mock.calls).toEqual([
    [expect.stringMatching(/Z Failed: The gateway answered 503$/)],
    [expect.stringMatching(/Z Failed: The geocoder: The operation was aborted due to timeout$/)],
    [expect.stringMatching(/Z Failed: Delivering a mail: Error: read ECONNRESET\n/)],
  ])
})
