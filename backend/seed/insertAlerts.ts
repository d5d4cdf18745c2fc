import type { SearchAlertInput } from '../../contract/listings/searchAlerts'
import { tellAlertHolders } from '../alerts/matching'
import { registerAlert } from '../alerts/searchAlerts'
import type { Context } from '../context'
import { categoryId } from './basics'
import { exampleListings } from './exampleListings'
import { buyer, personId } from './examplePeople'
import { listingId } from './insertListings'

const FOUND_LISTING = 'Blue sofa and reading lamp'

const ALERTS: Partial<SearchAlertInput>[] = [
  { categories: [categoryId('garden'), categoryId('tools-diy')], category_enabled: true },
  { search_keyword: 'tandem', custom_radius: 16_093.44 },
  { search_keyword: 'sofa', price_enabled: true, max_price: 250 },
]

/** The example buyer's alerts, one of which has found something. */
export async function insertAlerts(context: Context) {
  for (const alert of ALERTS) {
    await registerAlert(
      context,
      { id: personId(buyer), isAnonymous: false },
      {
        search_keyword: '',
        enabled: true,
        price_enabled: false,
        min_price: null,
        max_price: null,
        currency: 'GBP',
        category_enabled: false,
        categories: [],
        geo_location: context.settings.homePlace,
        geo_text: 'Near home',
        geo_radius_type: 'far',
        custom_radius: null,
        ...alert,
      },
    )
  }
  const found = exampleListings.filter(({ name }) => name === FOUND_LISTING).map((one) => listingId(one))
  for (const listing of await context.records.getMany('product', found))
    await tellAlertHolders(context, listing)
}
