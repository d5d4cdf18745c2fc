import { Asset } from 'expo-asset'
import { Directory, File, Paths } from 'expo-file-system'
import { Image } from 'react-native'
import type { FileSystem } from './files'

const folder = () => new Directory(Paths.cache, 'files')

/** The system tells a file's type by its ending. */
function newFile(id: string, ending = 'jpg') {
  folder().create({ idempotent: true })
  return new File(folder(), `${id}.${ending}`)
}

export const fileSystem: FileSystem = {
  async save(id, data) {
    const file = newFile(id, /\/(\w+)/.exec(data.type)?.[1])
    file.write(new Uint8Array(await data.arrayBuffer()))
    return file.uri
  },
  async download(id, url) {
    const target = newFile(id, /\.(png|gif|webp)(\?|$)/.exec(url)?.[1])
    const file = await File.downloadFileAsync(url, target, { idempotent: true })
    return { url: file.uri, size: file.size }
  },
  async unpack(_id, picture) {
    // The picture goes by its address: taken as a module, one of a release build stays a resource and gets no file.
    const { localUri, uri } = await Asset.fromURI(Image.resolveAssetSource(picture).uri).downloadAsync()
    const file = new File(localUri ?? uri)
    return { url: file.uri, size: file.size }
  },
  read: async (url) => new File(url),
  usableUrl: async (url) => url,
  async clear() {
    if (folder().exists) folder().delete()
  },
}
