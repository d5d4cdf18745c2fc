import { expect, onTestFinished, test } from 'vitest'
import { makeRecord } from '../../contract/records'
import { reference } from '../../contract/values'
import { installTestDevice } from '../../device/testing'
import { samplePicture, sampleUser } from '../../testing/sampleRecords'
import { createAppStore } from '../shell/createAppStore'
import { updateEntities, updateProductImages } from '../store/entities/entityActions'
import { makeSelectProductImages } from './listingSelectors'

const picture = (order: number) =>
  makeRecord('productImage', `picture-${order}`, {
    product: reference('product', 'p'),
    order,
    image: samplePicture('a.jpg'),
    video: order === 1 ? samplePicture('a.mp4') : null,
    width: 1,
    height: 1,
  })

test.each([
  [[], [], false],
  [[2, 0, 1], [0, 1, 2], true],
  [[0, 2], [0], false],
])(
  'pictures stored as %j show as %j, and only they make the selector compute',
  (stored, shown, productHasVideo) => {
    onTestFinished(installTestDevice().restore)
    const { dispatch, getState } = createAppStore()
    const select = makeSelectProductImages()
    dispatch(updateEntities(stored.map(picture)))
    dispatch(updateProductImages(stored.map(picture)))

    const images = select(getState(), { productTypedId: 'product/p' })
    expect(images).toMatchObject({
      productImages: shown.map((order) => ({ order })),
      productHasVideo,
      productCoverIsVideo: false,
    })
    dispatch(updateEntities([sampleUser('anybody')]))
    expect(select(getState(), { productTypedId: 'product/p' })).toBe(images)
  },
)
