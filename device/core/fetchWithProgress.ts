/** Told how much of the request has been sent, from 0 to 1. */
export type OnProgress = (share: number) => void

/** On a phone an `XMLHttpRequest` reads a file by itself: it wants the file's address in place of its contents. */
function withFileAddresses(form: FormData) {
  const copy = new FormData()
  for (const [field, value] of form as unknown as Iterable<[string, string | File]>) {
    const isOnPhone = typeof value === 'object' && 'uri' in value
    copy.append(
      field,
      isOnPhone ? ({ uri: value.uri, name: value.name, type: value.type } as unknown as File) : value,
    )
  }
  return copy
}

/** Like `fetch`, which cannot tell how much of a form has been sent: with `onProgress` an `XMLHttpRequest` sends it. */
export function fetchWithProgress(
  url: string,
  init: RequestInit,
  onProgress?: OnProgress,
): Promise<Pick<Response, 'status' | 'text'> & { headers: Pick<Headers, 'get'> }> {
  const { method = 'POST', headers, body, signal } = init
  if (!onProgress || !(body instanceof FormData) || typeof XMLHttpRequest === 'undefined')
    return fetch(url, init)
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open(method, url)
    for (const [name, value] of Object.entries(headers ?? {})) request.setRequestHeader(name, value)
    request.upload.onprogress = ({ loaded, total }) => total > 0 && onProgress(loaded / total)
    request.onload = () =>
      resolve({
        status: request.status,
        headers: { get: (name) => request.getResponseHeader(name) },
        text: async () => request.responseText,
      })
    request.onerror = request.onabort = () => reject(new TypeError('The request failed'))
    signal?.addEventListener('abort', () => request.abort())
    request.send(withFileAddresses(body))
  })
}
