import { machine, setup } from '../machine'
import { download } from '../person'
import { type ModuleDouble, SharedObject } from './objects'

const { database, files, secrets } = setup

const TYPES: Record<string, string> = { jpg: 'image/jpeg', png: 'image/png', mp4: 'video/mp4' }

function contentOf(path: string): Uint8Array {
  const content = files.get(path)
  if (!content) throw new Error(`${path} does not exist`)
  return content
}

class FileSystemFile extends SharedObject {
  constructor(readonly path: string) {
    super()
  }
  validatePath() {}
  get uri() {
    return this.path
  }
  get exists() {
    return files.has(this.path)
  }
  get size() {
    return files.get(this.path)?.length ?? 0
  }
  get type() {
    return TYPES[this.path.split('.').pop() ?? '']
  }
  create() {
    files.set(this.path, new Uint8Array(0))
  }
  write(content: string | Uint8Array) {
    files.set(this.path, typeof content === 'string' ? Uint8Array.from(machine.toBytes(content)) : content)
  }
  delete() {
    contentOf(this.path)
    files.delete(this.path)
  }
  async bytes() {
    return contentOf(this.path)
  }
  async text() {
    return machine.toText(contentOf(this.path))
  }
}

class FileSystemDirectory extends SharedObject {
  constructor(readonly path: string) {
    super()
  }
  validatePath() {}
  get uri() {
    return this.path
  }
  get exists() {
    return true
  }
  create() {}
  delete() {
    for (const uri of files.keys()) if (uri.startsWith(this.path)) files.delete(uri)
  }
}

class NativeStatement extends SharedObject {
  source = ''
  rows: Record<string, unknown>[] = []

  async runAsync(_database: unknown, values: Record<string, unknown>) {
    this.rows = database.query(this.source, Object.values(values))
    return { lastInsertRowId: 0, changes: 0, firstRowValues: Object.values(this.rows[0] ?? {}) }
  }
  async getAllAsync() {
    return this.rows.slice(1).map((row) => Object.values(row))
  }
  async getColumnNamesAsync() {
    return Object.keys(this.rows[0] ?? {})
  }
  async finalizeAsync() {}
}

class NativeDatabase extends SharedObject {
  async initAsync() {}
  async closeAsync() {}
  async isInTransactionAsync() {
    return database.isInTransaction()
  }
  async execAsync(script: string) {
    database.run(script)
  }
  async prepareAsync(statement: NativeStatement, source: string) {
    statement.source = source
  }
}

export const storage: Record<string, ModuleDouble> = {
  FileSystem: {
    module: {
      documentDirectory: 'file:///data/files/',
      cacheDirectory: 'file:///data/cache/',
      bundleDirectory: 'asset://',
      async downloadFileAsync(url: string, to: { uri: string }) {
        files.set(to.uri, await download(url))
        return to.uri
      },
      info: (uri: string) => ({ exists: files.has(uri), isDirectory: false }),
    },
    classes: { FileSystemFile, FileSystemDirectory },
  },
  ExpoSecureStore: {
    module: {
      getValueWithKeyAsync: async (key: string) => secrets.get(key) ?? null,
      setValueWithKeyAsync: async (value: string, key: string) => void secrets.set(key, value),
      deleteValueWithKeyAsync: async (key: string) => void secrets.delete(key),
    },
  },
  ExpoSQLite: {
    module: {
      defaultDatabaseDirectory: '/data/files/SQLite',
      ensureDatabasePathExistsAsync: async () => {},
      deleteDatabaseAsync: async () => database.reset(),
    },
    classes: { NativeDatabase, NativeStatement },
  },
}
