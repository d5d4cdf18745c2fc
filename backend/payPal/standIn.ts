import type { PayPalOrderStatus } from '../../contract/deals/chatRecords'
import type { Context } from '../context'
import type { Queries } from '../database/database'
import { json, sql } from '../database/sql'
import { digestOf, randomToken } from '../secrets'
import { fits, IS_OPEN, type Order, type Terms } from './orderRows'

// Orders without PayPal: they live in their rows alone, and the pages in `standInPages.ts` approve them.

const PAYPAL_FEE_PERCENT = 3

export const CONNECT_PATH = 'paypal/connect/'
export const ORDER_PATH = 'paypal/order/'

/** Like PayPal's own ids: capitals and digits. */
export const payPalId = () => Buffer.from(randomToken(8), 'base64url').toString('hex').toUpperCase()

/** The open order with these terms, or a new one. Each address has a key of its own, which ends the one before. */
export async function openOrder(context: Context, terms: Terms): Promise<{ id: string; address: string }> {
  const key = randomToken(24)
  const [open] = await context.query<{ id: string }>(
    sql`update paypal_order set key_digest = ${digestOf(key)}, created_at = now()
      where ${fits(terms)} and ${IS_OPEN} returning id`,
  )
  const id = open?.id ?? payPalId()
  if (!open) {
    const { product_id, buyer_id, amount, currency, method } = terms
    await context.query(sql`
      insert into paypal_order (id, key_digest, product_id, buyer_id, amount, currency, method)
      values (${id}, ${digestOf(key)}, ${product_id}, ${buyer_id}, ${amount}, ${currency}, ${method})`)
  }
  return { id, address: `${context.settings.publicUrl}${ORDER_PATH}${id}?key=${key}` }
}

export async function approveOrder({ query }: Queries, id: string, shipping: Order['shipping']) {
  await query(sql`
    update paypal_order set state = 'approved', created_at = now(), shipping = ${json(shipping)} where id = ${id} and state = 'created'`)
}

/** Counted in hundredths, so that the parts add up to the total. */
export function standInStatus({ id, amount, currency }: Order, commissionPercent: number): PayPalOrderStatus {
  const money = (cents: number) => ({ currency_code: currency, value: (cents / 100).toFixed(2) })
  const total = Math.round(amount * 100)
  const payPalFee = Math.round((total * PAYPAL_FEE_PERCENT) / 100)
  const platformFee = Math.round((total * commissionPercent) / 100)
  const payment = {
    total: money(total),
    paypal_fee: money(payPalFee),
    platform_fee: money(platformFee),
    net_amount: money(total - payPalFee - platformFee),
  }
  return { transaction_id: id, payment }
}
