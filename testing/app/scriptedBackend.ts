import { onTestFinished, vi } from 'vitest'
import { gate } from '../gate'

/** Answers one request in the place of the back end. */
export type Answer = (request: RequestInit) => Response | Promise<Response>

export const replying =
  (result: unknown): Answer =>
  () =>
    Response.json({ result })

export const refusing =
  (code: number, message: string): Answer =>
  () =>
    Response.json({ error: { code, message } }, { status: 400 })

export const unreachable: Answer = () => Promise.reject(new TypeError('Failed to fetch'))

/**
 * Plays the back end until the test ends: the first request gets the first answer, and so on; the last answer serves
 * all further ones. Returns the list of requests, which goes on growing. Use it for what the real back end cannot be
 * made to do.
 */
export function scriptBackend(first: Answer, ...later: Answer[]) {
  const answers = [first, ...later]
  const requests: { headers: Headers; body: unknown }[] = []
  const fetching = vi.spyOn(globalThis, 'fetch').mockImplementation(async (_address, request = {}) => {
    const answer = answers[Math.min(requests.length, later.length)] ?? first
    const { headers, body } = request
    requests.push({ headers: new Headers(headers), body: typeof body === 'string' ? JSON.parse(body) : body })
    return answer(request)
  })
  onTestFinished(() => fetching.mockRestore())
  return requests
}

/**
 * Hands requests that mention `text` to `answer`, which may send them on, until the test ends or the returned function
 * is called.
 */
export function intercept(
  text: string,
  answer: (request: RequestInit, send: () => Promise<Response>) => ReturnType<Answer>,
) {
  const realFetch = fetch
  const fetching = vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, request = {}) => {
    const send = () => realFetch(address, request)
    return String(request.body).includes(text) ? answer(request, send) : send()
  })
  const stop = () => fetching.mockRestore()
  onTestFinished(stop)
  return stop
}

/**
 * Lets the back end carry out the requests that mention `text`, but keeps its replies from the app until `deliver` is
 * called. `held` lists those replies, and goes on growing.
 */
export function holdReplies(text: string) {
  const { open: deliver, opened: delivered } = gate()
  const held: Response[] = []
  intercept(text, async (_, send) => {
    const reply = await send()
    held.push(reply)
    await delivered
    return reply
  })
  return { held, deliver }
}
