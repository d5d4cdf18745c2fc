/*
 * Draws the signs for the steps of a deal in a chat. The round status badges share one recipe and
 * differ in icon and ground: blue for offer, deal and sale, grey for an item that is gone.
 */
import { color } from '../../store/vocabulary/colors'
import { emoji, icon, illustration, type PictureTable, soft } from '../recipes'

/**
 * The icon takes 60% of the disc, 18 of 30 points, and is white, so the ground has to be dark
 * enough.
 */
const badge = (name: string, ground: string) => icon(name, 30, { color: color.onBrand, disc: ground })
const BLUE = '#2B7FD4'

// biome-ignore format: one row a line
export const itemChat: PictureTable = {
  ic_status_offered_bg_blue: badge('tag', BLUE),
  ic_status_deal_bg_blue: badge('handshake', BLUE),
  ic_status_sold_bg_blue: badge('check', BLUE),
  ic_status_item_removed: badge('ban', color.iconMuted),
  ic_status_item_sold: badge('package-x', color.iconMuted),
  ic_deal_offer: icon('tag', 18, { color: color.onBrand, stroke: 2.4 }),
  ic_deal_in_person: emoji('handshake', 28),
  ic_deal_shipping: emoji('package', 28),
  ic_deal_happy: emoji('thumbs-up', 28),
  ic_deal_unhappy: emoji('thinking-face', 28),
  ic_deal_waiting: icon('hourglass', 16, { color: color.textMuted }),
  ic_deal_safe: icon('check', 20, { color: color.success, stroke: 3, disc: soft.mint }),
  ic_itemchat_invite: icon('user-plus', 22),
  ic_stay_safe_alert: illustration('shield', 88, soft.sky),
}
