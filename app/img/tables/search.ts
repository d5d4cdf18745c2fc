import { color } from '../../store/vocabulary/colors'
import { icon, type PictureTable, svg } from '../recipes'

const pin = `<path d="M16 44C13 34 1.5 27 1.5 16a14.5 14.5 0 0 1 29 0C30.5 27 19 34 16 44z" fill="${color.brand}" stroke="white" stroke-width="2" stroke-linejoin="round"/><circle cx="16" cy="16" r="5.5" fill="white"/>`

// biome-ignore format: one row a line
export const search: PictureTable = {
  ic_map_pin: svg([32, 45], pin),
  ic_my_location: icon('locate-fixed', 22),
  ic_place: icon('map-pin', 20, { color: color.iconMuted }),
  ic_filter_on: icon('funnel', 20, { color: color.brand, fill: color.brand }),
  ic_filter_off: icon('funnel', 20, { color: color.iconMuted }),
  ic_search_alert: icon('bell', 18, { color: color.onBrand, fill: color.onBrand }),
  ic_trending: icon('flame', 14, { color: color.brand, fill: color.brand }),
  ic_trending_sell: icon('camera', 20),
  ic_trending_search: icon('search', 20),
}
