import type { LocalFile } from '../../contract/values'
import { uuid } from '../core/ids'
import { fileSystem } from './system/files'

export type { LocalFile }

export async function saveFile(
  data: Blob,
  details: Pick<LocalFile, 'name' | 'width' | 'height'>,
): Promise<LocalFile> {
  return { ...details, type: data.type, size: data.size, url: await fileSystem.save(uuid(), data) }
}

export const readFile = (url: string) => fileSystem.read(url)

export const isFileThere = (url: string) =>
  readFile(url).then(
    ({ size }) => size > 0,
    () => false,
  )

/** The address under which a file can be shown now; a browser's local addresses end with the visit. */
export const usableUrl = (url: string) => fileSystem.usableUrl(url)

/** What a multipart form takes as the file. */
export const uploadPart = (file: Pick<LocalFile, 'url'>) => readFile(file.url)

export const clearFiles = () => fileSystem.clear()

export interface HeldFile {
  url: string
  type: string
  content: ArrayBuffer
}

/** Takes a copy into memory, which outlives `clearFiles`. */
export async function holdFile(url: string): Promise<HeldFile> {
  const data = await readFile(url)
  return { url, type: data.type, content: await data.arrayBuffer() }
}

export const putBackFile = ({ url, type, content }: HeldFile) => fileSystem.restore(url, type, content)
