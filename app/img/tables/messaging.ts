import { color } from '../../store/vocabulary/colors'
import { emoji, icon, illustration, type PictureTable, soft } from '../recipes'

const count = { color: color.textMuted, stroke: 2.2 }
const verified = { color: color.success, stroke: 2.4 }
const tool = { color: color.brand, stroke: 1.8 }
const step = (name: string, ground: string) => emoji(name, 40, ground)

// biome-ignore format: one row a line
export const messaging: PictureTable = {
  ic_title_listings: icon('tag', 12, count),
  ic_title_thumbs: icon('thumbs-up', 12, count),
  ic_title_followers: icon('users', 12, count),
  ic_verified_mobile: icon('smartphone', 12, verified),
  ic_verified_email: icon('mail-check', 12, verified),
  ic_verified_identity: icon('badge-check', 12, verified),
  ic_trust_safety: icon('shield-check', 24),
  ic_chat_camera: icon('camera', 24, { color: color.textMuted, stroke: 1.8 }),
  ic_chat_send: icon('arrow-up', 36, { color: color.onBrand, stroke: 2.6, disc: color.brand }),
  ic_chat_unsent: icon('circle-alert', 22, { color: color.danger }),
  ic_listing_interest: icon('users', 12, { color: color.onBrand, stroke: 2.6 }),
  ic_chat_place: icon('map-pin', 14, count),
  ic_step_offer: step('label', soft.sand),
  ic_step_deal: step('handshake', soft.mint),
  ic_step_declined: step('cross-mark', soft.stone),
  ic_step_payment: step('credit-card', soft.sky),
  ic_step_shipping: step('package', soft.peach),
  ic_step_exchanged: step('party-popper', soft.mint),
  ic_step_pick_up: step('wrapped-gift', soft.peach),
  ic_step_warning: step('warning', soft.sand),
  ic_step_waiting: step('hourglass-not-done', soft.sand),
  ic_step_gone: step('shopping-bags', soft.stone),
  ic_step_relisted: step('sparkles', soft.sky),
  ic_step_thumb: step('thumbs-up', soft.mint),
  ic_step_thought: step('thought-balloon', soft.lilac),
  ic_step_reminder: step('bell', soft.sand),
  ic_step_thanks: step('green-heart', soft.mint),
  ic_group_sell: icon('camera', 24, tool),
  ic_group_browse: icon('layout-grid', 24, tool),
  ic_group_chat: icon('message-circle', 24, tool),
  ic_group_info: icon('info', 24, tool),
  ic_group_invite: icon('user-plus', 24, tool),
  ic_inbox_settings: icon('settings', 24),
  ic_inbox_archive: icon('archive', 22),
  ic_inbox_more: icon('ellipsis', 22),
  ic_member_remove: icon('user-minus', 22, { color: color.textMuted }),
  ic_group_add_member: icon('user-plus', 40, { ...tool, disc: color.brandSoft }),
  ic_group_member_more: icon('ellipsis-vertical', 20, { color: color.iconMuted }),
  ic_group_change_picture: icon('camera', 52, { color: color.onBrand, disc: '#00000073' }),
  img_group_private: illustration('locked', 120, soft.sand),
  img_group_detail_background: emoji('houses', 56),
  img_inbox_group: emoji('houses', 56, soft.sand),
  img_no_chats: illustration('speech-balloon', 120),
  img_no_archived_chats: illustration('card-file-box', 136, soft.sand),
}
