import { CATEGORIES, type CategoryKey } from '../../contract/listings/categories'
import { BOOST_FAR_AWAY, BOOST_NEARBY, CATEGORY_IDS } from '../../contract/listings/listingRecords'
import { SUPPORT_USER_NAME } from '../../contract/people/nameRules'
import type { Asset } from '../../contract/values'
import { recordAsset } from '../assets/assets'
import type { Context } from '../context'
import { createPerson } from '../people/people'
import { metresBetween } from '../places/geometry'
import { offeredSignIns, offersPayPal } from '../providers'
import type { Settings } from '../settings'
import { fixedId } from './fixedId'

export const SUPPORT_ID = fixedId('support')

const IDS_THE_APP_KNOWS: Record<string, string> = {
  jobs: CATEGORY_IDS.jobs,
  'scooters-cars': CATEGORY_IDS.cars,
  property: CATEGORY_IDS.property,
}

export const categoryId = (key: CategoryKey) => IDS_THE_APP_KNOWS[key] ?? fixedId(`category ${key}`)

const BOOST_AREAS = [
  { lat: 51.520261, lng: -0.02934 },
  { lat: 22.340261, lng: 114.1402934 },
]

/** The options that follow from the settings, and so are written anew at each start. */
const optionsOfSettings = (settings: Settings): Record<string, string> => ({
  signInProviders: JSON.stringify(offeredSignIns(settings)),
  payPalOffered: String(offersPayPal(settings)),
  mapTileUrl: settings.mapTiles?.url ?? '',
  mapAttribution: settings.mapTiles?.credit ?? '',
})

function optionsFor({ homePlace }: Settings): Record<string, string> {
  const isListed = BOOST_AREAS.some((area) => metresBetween(area, homePlace) < 1)
  const boostAreas = isListed ? BOOST_AREAS : [...BOOST_AREAS, homePlace]
  return {
    paypalCommission: '10',
    abTestSignupStep: '["a"]',
    abTestDirectChatBtnActionType: '["say_hi"]',
    iapProductPromotionLocations: JSON.stringify(boostAreas.map((area) => ({ ...area, radius: 10_000 }))),
    personalizedFeedEnabled: 'true',
    tolvanePinnedRatingLimit: '3',
    productQueryDistanceInMeters: '5000',
    tolvaneInstagram: 'tolvane',
    tolvaneTwitter: 'tolvane',
    tolvaneSnapchat: 'tolvaneapp',
    tolvanePinterest: 'tolvane_app',
    tolvaneFacebookId: 'tolvane',
    tolvaneFacebookUrl: 'https://www.facebook.com/tolvane',
  }
}

/** An option that came with a later version is added to a database that is filled; one that was changed there stays. */
export async function updateOptions({ records, settings }: Context): Promise<void> {
  const stored = new Map((await records.find('options')).map((option) => [option.key, option]))
  const ofSettings = optionsOfSettings(settings)
  for (const [key, value] of Object.entries({ ...optionsFor(settings), ...ofSettings })) {
    const known = stored.get(key)
    if (!known) await records.insert('options', { key, value }, { id: fixedId(`option ${key}`) })
    else if (key in ofSettings && known.value !== value) await records.update(known, { value })
  }
}

/** Type, days, pence for a day. */
const BOOST_PLANS = [
  [BOOST_NEARBY, 1, 99],
  [BOOST_NEARBY, 3, 83],
  [BOOST_NEARBY, 7, 57],
  [BOOST_FAR_AWAY, 1, 199],
  [BOOST_FAR_AWAY, 3, 133],
  [BOOST_FAR_AWAY, 7, 107],
] as const

export const boostPlanId = (type: number, days: number) => fixedId(`boost plan ${type} ${days}`)

const CATEGORY_KEYS = Object.keys(CATEGORIES) as CategoryKey[]

/** A category that came with a later version takes its place among those of a database that is filled. */
export async function updateCategories({ records }: Context): Promise<void> {
  const stored = new Map((await records.find('category')).map((category) => [category.key, category]))
  if (CATEGORY_KEYS.every((key) => stored.has(key))) return
  for (const [index, key] of CATEGORY_KEYS.entries()) {
    const known = stored.get(key)
    const fields = { key, name: CATEGORIES[key], web_name: key, category_order: index + 1 }
    if (known) await records.update(known, { category_order: fields.category_order })
    else await records.insert('category', fields, { id: categoryId(key) })
  }
}

/** What no installation can do without. */
export async function insertBasics(context: Context, supportPicture: Asset): Promise<void> {
  await context.records.insertMany(
    'product_promotion_plan',
    BOOST_PLANS.map(([type, days, pence], index) => ({
      id: boostPlanId(type, days),
      fields: {
        type,
        days,
        currency: 'GBP',
        price: (pence * days) / 100,
        price_per_day: pence / 100,
        plan_order: index + 1,
      },
    })),
  )
  await createPerson(context, {
    anonymous: false,
    id: SUPPORT_ID,
    profile: {
      display_full_name: SUPPORT_USER_NAME,
      display_first_name: SUPPORT_USER_NAME,
      introduction: 'Here to help with anything about buying and selling on Tolvane.',
      profilePic: await recordAsset(context, supportPicture, SUPPORT_ID),
    },
    account: { fullName: SUPPORT_USER_NAME, is_internal_user: true },
  })
}
