import { expect, onTestFinished, test } from 'vitest'
import { openPayPal } from '../../testing/outside/payPalDouble'
import { dealThroughCrashes } from '../../testing/ownBackend/crashes'
import type { Order } from './orderRows'

/** Where the money of an order must be, by what its deal has made of it. */
const MONEY_OF: Record<Order['state'], string[]> = {
  created: ['with the buyer'],
  approved: ['reserved'],
  held: ['taken'],
  paid: ['taken and paid out'],
  refunded: ['refunded'],
  // A payment whose deal did not come about was taken too, and went back.
  void: ['with the buyer', 'refunded'],
}

const inPence = (amounts: (string | undefined)[]) =>
  amounts.reduce((sum, amount) => sum + Math.round(Number(amount ?? 0) * 100), 0)

test('a back end that is killed while PayPal refuses, delays and falls silent has all money where the deals say', async () => {
  const payPal = await openPayPal()
  onTestFinished(() => void payPal.close())
  const { orders, chats } = await dealThroughCrashes(payPal, { lostAnswers: 0.1, moods: 0.1 })

  expect(orders.map(({ begun }) => begun)).toContain('taking')
  // What PayPal refuses for good to give back is left to the operator.
  const isLeft = ({ id, state }: Order) => state === 'void' && payPal.orders.get(id)?.keepsMoney
  for (const order of orders.filter((it) => it.payee && !isLeft(it)))
    expect(MONEY_OF[order.state], `${order.id} is ${order.state}`).toContain(payPal.moneyOf(order.id))
  const left = new Set(orders.filter(isLeft).map(({ id }) => id))
  const kept = [...payPal.orders.values()].filter(({ id, place }) => place === 'taken' && !left.has(id))
  expect(inPence(kept.map(({ amount }) => amount.value))).toBe(
    inPence(chats.map((chat) => chat.paypal_order_status?.payment.total.value)),
  )
}, 1_800_000)
