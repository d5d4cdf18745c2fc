import { color } from '../../store/vocabulary/colors'
import { icon, type PictureTable, panel, soft, stack, svg } from '../recipes'

const BLUE = '#1B5FAE'

const benefit = (name: string) => icon(name, 32, { color: BLUE, disc: soft.sky })

/** Plain signs in the colours by which people know the kinds of card. */
const card = (ground: string, marks: string) => stack(panel([30, 20], ground, 3), svg([30, 20], marks))
const stripe = (fill: string, y: number, width: number) =>
  `<rect x="5" y="${y}" width="${width}" height="3" rx="1.5" fill="${fill}"/>`
const dot = (fill: string, x: number, r: number) =>
  `<circle cx="${x}" cy="10" r="${r}" fill="${fill}" opacity=".9"/>`

// biome-ignore format: one row a line
export const payPal: PictureTable = {
  img_paypal_logo: icon('wallet', 48, { color: color.onBrand, disc: BLUE }),
  ic_payment_cash: icon('banknote', 22),
  ic_payment_paypal: icon('wallet', 22, { color: color.onBrand }),
  ic_paypal_protect: benefit('shield-check'),
  ic_paypal_reassure: benefit('handshake'),
  ic_paypal_fraud: benefit('scan-eye'),
  ic_paypal_secure: benefit('lock'),
  ic_paypal_fee: benefit('percent'),
  ic_paypal_card: benefit('credit-card'),
  ic_card_mastercard: card('#2B2B33', dot('#EB4034', 12, 5.5) + dot('#F7A21B', 18, 5.5)),
  ic_card_visa: card('#1F3A93', stripe('#FFFFFF', 5, 20) + stripe('#F7B600', 12, 12)),
  ic_card_amex: card('#2E8BD8', stripe('#FFFFFF', 6, 20) + stripe('#FFFFFF', 11, 20)),
  ic_card_discover: card(soft.stone, stripe(color.text, 8.5, 9) + dot('#F58220', 21, 4.5)),
}
