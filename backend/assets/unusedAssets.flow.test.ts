import { expect, test } from 'vitest'
import { backstage, runSql } from '../../testing/backstage'
import { backendOrigin, type Person, registeredPerson } from '../../testing/people'
import { sellerWithForm, uploadPhoto } from '../../testing/selling'

const upload = async (person: Person) => (await uploadPhoto(person)).image_asset_name

const wear = (person: Person, profile_pic_asset_name: string) =>
  person.call('tolvane:update_user', { profile_pic_asset_name })

const statusOf = async (name: string, size = '') =>
  (await fetch(`${backendOrigin()}${size}/files/${name}`)).status

/** The daily chore, as if these pictures had been uploaded and, if marked, been unused for this long. */
async function daysLater(days: number, names: readonly string[]) {
  await runSql`update asset set created_at = created_at - make_interval(days => ${days}::integer),
    unused_since = unused_since - make_interval(days => ${days}::integer) where name = any(${names})`
  await runSql`delete from allowance where key = 'removal of unused assets'`
  await backstage.runChore('unusedAssets')
  // The chore's work goes on after its commit; its last statement concerns the last name.
  await expect
    .poll(() => runSql`select from allowance where key = 'removal of unused assets'`)
    .toHaveLength(1)
}

test('a picture is removed a week after the last record that named it, and not while one does', async () => {
  const { sell, edit, seller } = await sellerWithForm()
  const other = await registeredPerson()
  const [worn = '', replaced = '', forgotten = '', shown = '', takenUp = ''] = await Promise.all(
    [seller, seller, seller, seller, other].map(upload),
  )
  const media = (name: string) => ({
    item_assets: [{ image_width: 8, image_height: 6, image_asset_name: name, video_asset_name: null }],
  })
  const { product } = await sell(media(replaced))
  await edit(product.id, media(shown))
  await wear(seller, worn)
  expect(await statusOf(forgotten, '/cs420/s50x50')).toBe(200)
  const names = [worn, replaced, forgotten, shown, takenUp]
  const marked = () => runSql<{ name: string }>`
    select name from asset where unused_since is not null and name = any(${names})`

  await daysLater(2, names)
  await expect.poll(marked).toHaveLength(3)
  await wear(other, takenUp)
  await daysLater(8, names)
  await expect.poll(() => statusOf(forgotten)).toBe(404)
  await expect.poll(() => runSql`select from asset where name = any(${names})`).toHaveLength(3)

  expect(await Promise.all(names.map((name) => statusOf(name)))).toEqual([200, 404, 404, 200, 200])
  expect(await statusOf(forgotten, '/cs420/s50x50')).toBe(404)
  await expect(wear(seller, forgotten)).rejects.toThrow('no uploaded image')
})
