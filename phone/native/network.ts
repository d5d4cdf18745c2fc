import { isOfDevelopment } from '../developmentServer'
import { emitDevice } from './engine'
import { machine, setup } from './machine'

interface FormPart {
  headers: Record<string, string> | [string, string][]
  string?: string
  uri?: string
}

interface Body {
  string?: string
  formData?: FormPart[]
}

const BOUNDARY = 'end-of-part'

function formOf(parts: FormPart[]) {
  const text = (line: string) => [...machine.toBytes(line)]
  const contentOf = ({ string, uri = '' }: FormPart) => {
    const content = string === undefined ? setup.files.get(uri) : text(string)
    if (!content) throw new Error(`Could not retrieve file for uri ${uri}`)
    return [...content]
  }
  const bytes = parts.flatMap((part) => [
    ...text(`--${BOUNDARY}\r\n`),
    ...text(
      `${(part.headers as [string, string][]).map((header) => header.join(': ')).join('\r\n')}\r\n\r\n`,
    ),
    ...contentOf(part),
    ...text('\r\n'),
  ])
  return [...bytes, ...text(`--${BOUNDARY}--\r\n`)]
}

async function send(
  method: string,
  url: string,
  id: number,
  headers: [string, string][],
  { string, formData }: Body,
  responseType: string,
) {
  const body = formData ? formOf(formData) : string === undefined ? null : machine.toBytes(string)
  const type: [string, string][] = formData
    ? [['content-type', `multipart/form-data; boundary=${BOUNDARY}`]]
    : []
  const answer = await machine.request({ method, url, headers: [...headers, ...type], body })
  if ('error' in answer) throw new Error(answer.error)
  emitDevice('didReceiveNetworkResponse', [id, answer.status, Object.fromEntries(answer.headers), answer.url])
  const text = machine.toText(answer.body, responseType === 'base64' ? 'base64' : undefined)
  emitDevice('didReceiveNetworkData', [id, text])
}

const sockets = new Map<number, ReturnType<typeof machine.connect>>()

let network = { type: 'wifi', isConnected: true, isInternetReachable: true, details: {} }

export function setOnline(isOnline: boolean) {
  machine.setOnline(isOnline)
  const type = isOnline ? 'wifi' : 'none'
  network = { ...network, type, isConnected: isOnline, isInternetReachable: isOnline }
  emitDevice('netInfo.networkStatusDidChange', network)
}

export const networkModules = {
  RNCNetInfo: { getCurrentState: async () => network },
  Networking: {
    sendRequest(...[method, url, id, headers, body, responseType]: Parameters<typeof send>) {
      send(method, url, id, headers, body ?? {}, responseType).then(
        () => emitDevice('didCompleteNetworkResponse', [id, null, false]),
        (error) => emitDevice('didCompleteNetworkResponse', [id, error.message, false]),
      )
    },
    abortRequest() {},
  },
  WebSocketModule: {
    connect(url: string, _protocols: unknown, _settings: unknown, id: number) {
      if (isOfDevelopment(url)) return
      const socket = machine.connect(url, (event) => {
        if (event.kind === 'open') emitDevice('websocketOpen', { id, protocol: '' })
        if (event.kind === 'message') emitDevice('websocketMessage', { id, type: 'text', data: event.text })
        if (event.kind === 'close') emitDevice('websocketClosed', { id, code: 1006, reason: '' })
        if (event.kind === 'error') emitDevice('websocketFailed', { id, message: 'failed' })
      })
      sockets.set(id, socket)
    },
    send: (text: string, id: number) => sockets.get(id)?.send(text),
    close: (_code: number, _reason: string, id: number) => sockets.get(id)?.close(),
  },
}
