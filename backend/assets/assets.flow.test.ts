import { readdir } from 'node:fs/promises'
import { request } from 'node:http'
import { join } from 'node:path'
import sharp from 'sharp'
import { expect, onTestFinished, test } from 'vitest'
import { startTestBackend } from '../../testing/ownBackend/testBackend'
import { anonymousPerson, backendOrigin, refusal, stranger } from '../../testing/people'

const picture = () => sharp({ create: { width: 600, height: 400, channels: 3, background: 'teal' } })
const video = Buffer.from('\0\0\0\x18ftypmp42 and the rest of a film', 'latin1')

const factsOf = async (address: string) => sharp(await (await fetch(address)).arrayBuffer()).metadata()

test('an upload gets a name of its own and the type that it really has', async () => {
  const [person, content] = [await anonymousPerson(), await picture().png().toBuffer()]
  const [first, second] = await Promise.all([
    person.upload(content, '../../x.html'),
    person.upload(content, '../../x.html'),
  ])
  const served = await fetch(first.url)

  expect(first.name).toMatch(/^[\w-]+\.png$/)
  expect(second.name).not.toBe(first.name)
  expect(served.headers.get('content-type')).toBe('image/png')
  expect(served.headers.get('cache-control')).toContain('immutable')
  expect(Buffer.from(await served.arrayBuffer())).toEqual(content)
})

test("a camera's notes are taken out of a picture, which stays upright", async () => {
  const content = await picture()
    .withMetadata({ orientation: 6 })
    .withExifMerge({ IFD3: { GPSLatitudeRef: 'N', GPSLatitude: '51/1 31/1 0/1' } })
    .jpeg()
    .toBuffer()
  const { width, height, exif } = await factsOf((await (await anonymousPerson()).upload(content)).url)
  expect({ width, height, exif }).toEqual({ width: 400, height: 600, exif: undefined })
})

test('the place that an editor noted in a picture is taken out', async () => {
  const content = await picture().jpeg().toBuffer()
  const notes = '\xff\xed\0\x2bPhotoshop 3.0\x008BIM\x04\x04\0\0\0\0\0\x0f\x1c\x02\x5a\0\x0aMarsh Lane'
  const noted = Buffer.concat([content.subarray(0, 2), Buffer.from(notes, 'latin1'), content.subarray(2)])
  const { url } = await (await anonymousPerson()).upload(noted)
  expect(Buffer.from(await (await fetch(url)).arrayBuffer()).includes('Marsh Lane')).toBe(false)
})

test('the place that a camera noted in a clip is blanked, and its film stays where it was', async () => {
  function box(name: string, ...parts: (Buffer | string)[]) {
    const whole = Buffer.concat(
      [`size${name}`, ...parts].map((part) => (Buffer.isBuffer(part) ? part : Buffer.from(part, 'latin1'))),
    )
    whole.writeUInt32BE(whole.length)
    return whole
  }
  const place = '+51.5203-000.0293/'
  const header = box(
    'moov',
    box('udta', box('©xyz', place)),
    box('trak', box('meta', place)),
    box('meta', place),
  )
  const clip = Buffer.concat([box('ftyp', 'mp42'), header, box('uuid', place), box('mdat', 'the film')])
  const { url } = await (await anonymousPerson()).upload(clip, 'bike.mp4')
  const served = Buffer.from(await (await fetch(url)).arrayBuffer())

  expect(served.includes(place)).toBe(false)
  expect(served.indexOf('the film')).toBe(clip.indexOf('the film'))
})

test('other files, broken and monstrous ones, and strangers are refused', async () => {
  const person = await anonymousPerson()
  const huge = sharp({ create: { width: 4100, height: 4100, channels: 3, background: 'teal' } })
  const boxes = (name: string, count: number) =>
    Buffer.from(`\0\0\0\x08ftyp${`\0\0\0\x08${name}`.repeat(count)}`, 'latin1')
  for (const content of [await huge.png().toBuffer(), boxes('free', 60_000), boxes('uuid', 2000)])
    await expect(person.upload(content)).rejects.toMatchObject(refusal('Malformed'))
  for (const content of ['<svg onload="alert(1)"/>', '\xff\xd8\xff and no picture', '']) {
    await expect(person.upload(Buffer.from(content, 'latin1'))).rejects.toMatchObject(refusal('Malformed'))
  }
  await expect(stranger().upload(video)).rejects.toMatchObject(refusal('AccessTokenNotAccepted'))
})

test('an upload that is refused, or breaks off, leaves no file behind', async () => {
  const backend = await startTestBackend()
  onTestFinished(backend.stop)
  const filesThere = () => readdir(join(backend.services.settings.dataFolder, 'files'))
  const { origin } = new URL(backend.url)
  const person = await anonymousPerson(origin)
  // What the start has left to do makes files too.
  await backend.services.backgroundDone()
  const before = await filesThere()
  const filesAdded = async () => (await filesThere()).filter((name) => !before.includes(name))
  await expect(person.upload(Buffer.from('no picture'))).rejects.toMatchObject(refusal('Malformed'))

  const form = '--x\r\nContent-Disposition: form-data; name="file"; filename="a.mp4"\r\n\r\nThe beginning'
  const sending = request(`${origin}/api/asset`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${person.token}`, 'Content-Type': 'multipart/form-data; boundary=x' },
  }).on('error', () => {})
  sending.write(form)
  await expect.poll(filesAdded).toHaveLength(1)
  sending.destroy()
  await expect.poll(filesAdded).toEqual([])
})

test.each([
  ['/cs420/s300x300', 300, 300, 'webp'],
  ['/cs420/s40x20', 600, 400, 'webp'],
  ['/cs420', 600, 400, 'webp'],
])('%s serves %i by %i as %s', async (prefix, width, height, format) => {
  const { name } = await (await anonymousPerson()).upload(await picture().jpeg().toBuffer())
  for (const _time of ['made', 'kept']) {
    expect(await factsOf(`${backendOrigin()}${prefix}/files/${name}?v=1`)).toMatchObject({
      width,
      height,
      format,
    })
  }
})

test('a video is served in ranges and never resized', async () => {
  const { name } = await (await anonymousPerson()).upload(video, 'bike-1.mp4')
  const part = (range: string) =>
    fetch(`${backendOrigin()}/cs420/s50x50/files/${name}`, { headers: { range } })

  expect(await (await part('bytes=4-7')).text()).toBe('ftyp')
  expect(await (await part('bytes=-4')).text()).toBe('film')
  expect((await part('bytes=999-')).status).toBe(416)
})

test.each([
  ['dummy-product.png', 200],
  ['defaultProfilePic.v4.png', 200],
  ['nothing.png', 404],
  ['..%2Ffiles%2Fdummy-product.png', 404],
  ['%E0%A4%A', 400],
])('/files/%s answers %i', async (name, status) => {
  expect((await fetch(`${backendOrigin()}/files/${name}`)).status).toBe(status)
})
