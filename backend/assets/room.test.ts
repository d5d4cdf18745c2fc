import { statfs } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { expect, test, vi } from 'vitest'
import { demandRoom } from './assets'

vi.mock('node:fs/promises', async (load) => {
  const fs = await load<typeof import('node:fs/promises')>()
  return { ...fs, statfs: vi.fn(fs.statfs) }
})

test('uploads end while there is still room for what people write', async () => {
  const disk = await statfs(tmpdir())
  vi.mocked(statfs).mockResolvedValue({ ...disk, bsize: 1024 * 1024, bavail: 200 })
  await expect(demandRoom({ dataFolder: tmpdir() })).rejects.toThrow('too full')
  vi.mocked(statfs).mockResolvedValue({ ...disk, bsize: 1024 * 1024, bavail: 300 })
  await demandRoom({ dataFolder: tmpdir() })
})
