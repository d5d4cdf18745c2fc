import { browserTable } from './browserTable'
import type { FileSystem } from './files'

const table = browserTable<Blob>('files')

/** The object addresses of this visit, by the file's id. */
const addresses = new Map<string, string>()

const idOf = (url: string) => /^blob:[^#]+#(.+)$/.exec(url)?.[1]

function addressOf(id: string, data: Blob) {
  const address = addresses.get(id) ?? `${URL.createObjectURL(data)}#${id}`
  addresses.set(id, address)
  return address
}

async function fetchBlob(url: string) {
  const response = await fetch(url)
  if (!response.ok) throw new Error(`The file could not be fetched (${response.status})`)
  return response.blob()
}

type Drawing = { uri: string; width: number; height: number }

/** Pixels per point, as on the sharpest phones. */
const DENSITY = 3

/** In a browser the app's pictures are vector drawings, while a file of one is expected to hold pixels. */
async function painted({ uri, width, height }: Drawing): Promise<Blob> {
  const image = Object.assign(new Image(), { src: uri })
  await image.decode()
  const canvas = new OffscreenCanvas(width * DENSITY, height * DENSITY)
  canvas.getContext('2d')?.drawImage(image, 0, 0, canvas.width, canvas.height)
  return canvas.convertToBlob()
}

export const fileSystem: FileSystem = {
  async save(id, data) {
    await table.set(id, data)
    addresses.delete(id)
    return addressOf(id, data)
  },
  async download(id, url) {
    const data = await fetchBlob(url)
    return { url: await fileSystem.save(id, data), size: data.size }
  },
  async unpack(id, picture) {
    const data = await painted(picture as Drawing)
    return { url: await fileSystem.save(id, data), size: data.size }
  },
  async read(url) {
    const id = idOf(url)
    return (id && (await table.get(id))) || fetchBlob(url)
  },
  async usableUrl(url) {
    const id = idOf(url)
    const data = id && (await table.get(id))
    return id && data ? addressOf(id, data) : url
  },
  async clear() {
    for (const address of addresses.values()) URL.revokeObjectURL(address.replace(/#.*/, ''))
    addresses.clear()
    await table.clear()
  },
}
