import { expect, test } from 'vitest'
import { feedFunctions } from './feeds'

test('whoever asks for a lot gets a page, and is heard about a few hundred listings', () => {
  const [request] = feedFunctions['tolvane:queryProductsNearby'].args
  const asked = request.parse({
    geo_location: { lat: 51.5, lng: 0 },
    limit: 500,
    productlist_view_product_ids: Array.from({ length: 5000 }, (_, index) => `product/${index}`),
  })
  expect(asked.limit).toBe(100)
  expect(asked.productlist_view_product_ids).toHaveLength(300)
})
