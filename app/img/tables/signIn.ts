import { color } from '../../store/vocabulary/colors'
import { loginFilms, scene } from '../loginScenes'
import { disc, icon, illustration, type PictureTable, soft, stack } from '../recipes'

const badge = (name: string) =>
  stack(disc(40, color.surface), icon(name, 34, { color: color.onBrand, stroke: 2.6, disc: color.brand }))

// biome-ignore format: one row a line
export const signIn: PictureTable = {
  img_login_trust_save_free: loginFilms.trust_save_free(0),
  img_login_easiest_way_to_sell: loginFilms.easiest_way_to_sell(0),
  img_login_discover_bargains: loginFilms.discover_bargains(0),
  img_login_everything_local: loginFilms.everything_local(0),
  img_login_search_alert: scene(soft.sand, 'bell', ['magnifying-glass-tilted-left', 'sparkles', 'round-pushpin', 'gem-stone'])(0),
  login_mobile_phone: illustration('mobile-phone'),
  img_verification_code: illustration('input-numbers', 136, soft.sky),
  img_forgot_password: illustration('key', 136, soft.sand),
  img_no_country: illustration('globe-showing-europe-africa', 136, soft.sky),
  ic_login_country_chevron: icon('chevron-down', 16, { color: color.iconMuted }),
  ic_add_profile_badge: badge('plus'),
  ic_change_profile_badge: badge('pencil'),
}
