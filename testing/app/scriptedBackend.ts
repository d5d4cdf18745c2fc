import { onTestFinished, vi } from 'vitest'
import { gate } from '../gate'

/** What one attempt meets. */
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
 * For what the real back end cannot be made to do: until the test ends, requests meet these answers in turn,
 * the last one again and again. Gives the growing list of the requests made.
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

/** Until the test ends or the answered function is called, requests that mention `text` meet `answer`, which may send them. */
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
 * The back end does at once what requests that mention `text` ask for, but its replies stay on their way until
 * `deliver` is called. Gives the growing list of those replies.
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
