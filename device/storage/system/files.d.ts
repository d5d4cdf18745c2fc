import type { ImageSourcePropType } from 'react-native'

export interface FileSystem {
  /** Resolves with the local address. */
  save(id: string, data: Blob): Promise<string>
  download(id: string, url: string): Promise<{ url: string; size: number }>
  /** A picture that came with the app, as a file. */
  unpack(id: string, picture: ImageSourcePropType): Promise<{ url: string; size: number }>
  read(url: string): Promise<Blob>
  usableUrl(url: string): Promise<string>
  clear(): Promise<void>
}

export const fileSystem: FileSystem
