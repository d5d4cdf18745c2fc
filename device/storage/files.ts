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
