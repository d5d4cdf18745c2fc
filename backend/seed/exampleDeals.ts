import type { TransactionMethod } from '../../contract/deals/deals'
import type { Side } from '../deals/Deal'
import type { StepName } from '../deals/transitions'

/** People are named by their first names. */
export type Line =
  | { by: Side; says: string }
  | {
      by: Side
      step: StepName
      price?: number
      method?: TransactionMethod
      comment?: string
      praise?: string
    }
  | { by: 'buyer'; approves: number; method: TransactionMethod }
  | { by: Side; invites: string }
  | { by: 'owner'; removes: true }

export interface ExampleDeal {
  listing: string
  buyer: string
  /** When the chat began, unless the listing is younger. */
  hoursAgo: number
  lines: Line[]
  /** The last line is news to the other side. */
  unread?: true
  archived?: true
  /** The rating that this side has received stands first on their profile. */
  pinnedBy?: Side
}

const asks = (says: string): Line => ({ by: 'buyer', says })
const answers = (says: string): Line => ({ by: 'owner', says })
const buyer = (step: StepName, more = {}): Line => ({ by: 'buyer', step, ...more })
const owner = (step: StepName, more = {}): Line => ({ by: 'owner', step, ...more })
const offers = (price: number) => buyer('buyerProposeOffer_v2', { price })

const accepts = owner('sellerAcceptOffer_v2')

const offersByPayPal = (price: number, method: TransactionMethod): Line[] => [
  { by: 'buyer', approves: price, method },
  buyer('buyer_propose_paypal_offer', { price, method }),
]

const handOver = [buyer('buyerConfirmItemExchanged_v3'), owner('sellerConfirmItemExchanged_v3')]

/** What each side writes beside a thumbs-up, in turn. */
const PRAISE: Record<Side, string[]> = {
  buyer: [
    'Exactly as described, and wrapped with care. Thank you!',
    'Answered within minutes and let me come by the same evening.',
    'A fair price and a nice chat on the doorstep.',
    'Even better than in the pictures.',
    'Kind, honest and well organised. I will be back.',
    'Held it for me over the weekend without any fuss.',
    'Quick and easy. What good neighbours we have!',
  ],
  owner: [
    'On time, friendly and easy to deal with.',
    'Lovely to meet you. I am glad it has found a good home.',
    'Clear messages and no last-minute haggling. Any time again!',
    'Came through the rain and still brought a smile.',
    'Paid on the spot and collected the same day.',
    'A pleasure from start to finish.',
    'Polite and reliable. Highly recommended.',
  ],
}

const praised = { buyer: 0, owner: 0 }
const praiseBy = (side: Side) => PRAISE[side][praised[side]++ % PRAISE[side].length]

/** A rating without a comment is a thumbs-up. */
const finished = (
  listing: string,
  buyerName: string,
  price: number,
  hoursAgo: number,
  { ofBuyer, ofOwner, ...more }: { ofBuyer?: string; ofOwner?: string } & Partial<ExampleDeal> = {},
): ExampleDeal => ({
  listing,
  buyer: buyerName,
  hoursAgo,
  lines: [
    offers(price),
    accepts,
    ...handOver,
    buyer('buyerRate_v3', { comment: ofOwner, praise: praiseBy('buyer') }),
    owner('sellerRate_v3', { comment: ofBuyer, praise: praiseBy('owner') }),
  ],
  ...more,
})

/** Maya and Tom have a chat in each stage between them. Played in this order. */
// biome-ignore format: a line for each step or few
export const exampleDeals: ExampleDeal[] = [
  finished('Walnut dining chair', 'Arthur', 25, 400, { pinnedBy: 'owner' }),
  finished('Walnut dining chair', 'Mei', 22, 330, { ofOwner: 'A lovely chair, just as described. A note about the three flights of stairs would have helped!' }),
  finished('Walnut dining chair', 'Samira', 25, 260),
  finished('Walnut dining chair', 'Kwame', 24, 190, { ofBuyer: 'Friendly and paid on the spot. Do send a message next time you are running late.' }),
  finished('Bundle of retro space games', 'Kwame', 30, 200, { pinnedBy: 'owner' }),
  finished('Painted carousel horse', 'Maya', 40, 220, { archived: true }),
  finished('Sky-blue merino wool', 'Maya', 4, 500),
  finished('Sky-blue merino wool', 'Tom', 4, 310, { ofOwner: 'Beautiful wool. The colour is a shade greener than in the picture, so have a look in daylight.' }),
  finished('Hand-knitted red scarf', 'Tom', 15, 150),
  finished('Hand-knitted red scarf', 'Maya', 14, 280),
  finished('Hand-poured beeswax candle', 'Maya', 5, 420),
  finished('Hand-poured beeswax candle', 'Tom', 5, 360, { archived: true }),
  finished('Piano lessons for all ages', 'Tom', 25, 240, { ofBuyer: 'A keen and cheerful pupil. Ten minutes of practice a day would work wonders.' }),
  finished('Piano lessons for all ages', 'Maya', 25, 170),
  finished('Giant sunflower plants', 'Maya', 2, 120),

  { listing: 'Green velvet sofa', buyer: 'Tom', hoursAgo: 3, unread: true, lines: [
    asks('Hello! Would this go through a 76 cm door?'),
    answers('It came in through ours, which is narrower. The legs unscrew.'),
    { by: 'buyer', invites: 'Leo' },
    asks('Perfect. I have added Leo, who has the van. Could we have a look on Saturday?'),
  ] },
  { listing: 'Teal commuter bike, 7 gears', buyer: 'Kwame', hoursAgo: 1, unread: true, lines: [
    asks('Nice bike. When was the chain last changed?'), answers('In March, along with the brake pads.'), offers(120),
  ] },
  { listing: 'Red electric guitar', buyer: 'Tom', hoursAgo: 2, unread: true, lines: [
    asks('Does it come with a case?'), answers('A soft one, and a strap.'), offers(100), owner('sellerRejectAndOffer_v2', { price: 115 }),
  ] },
  { listing: 'Fondue set for six', buyer: 'Mei', hoursAgo: 7, unread: true, lines: [
    asks('Are all six forks there?'), answers('All six, and a spare burner.'), ...offersByPayPal(14, 'face_to_face'),
  ] },
  { listing: '1930s mantel clock', buyer: 'Tom', hoursAgo: 9, lines: [
    asks('Does it chime at night too?'), answers('Only if you let it. There is a lever at the back.'),
    offers(60), owner('seller_request_paypal'), buyer('buyerAcceptOffer_v2'),
  ] },
  { listing: 'Dinner set for four', buyer: 'Rosie', hoursAgo: 20, lines: [
    ...offersByPayPal(20, 'face_to_face'), accepts, answers('Thank you! I am home after five all week.'),
  ] },
  { listing: 'Printed silk robe', buyer: 'Tom', hoursAgo: 44, lines: [
    asks('It is for my sister’s birthday. Could you post it?'), answers('Of course, I will wrap it nicely.'),
    ...offersByPayPal(28, 'shipping'), accepts, owner('seller_shipped'),
  ] },
  { listing: 'Cine camera, working', buyer: 'Tom', hoursAgo: 30, lines: [
    ...offersByPayPal(85, 'shipping'), accepts,
    answers('I am so sorry: the spring went as I was packing it, and I will not sell it like this.'), owner('request_cancel_deal'),
  ] },
  { listing: 'Jam jars with lids', buyer: 'Priya', hoursAgo: 5, lines: [
    asks('Just what my green tomato chutney needs!'), buyer('request_pick_up'),
  ] },
  { listing: 'Purple weekend bike', buyer: 'Tom', hoursAgo: 60, lines: [asks('Is the frame right for someone of 1.80 m?')] },
  { listing: 'Purple weekend bike', buyer: 'Leo', hoursAgo: 15, lines: [
    offers(90), owner('sellerRejectAndOffer_v2', { price: 100 }), buyer('buyerAcceptOffer_v2'), asks('I can come by tomorrow at six.'),
  ] },
  { listing: 'Tall cactus', buyer: 'Priya', hoursAgo: 50, lines: [
    offers(15), accepts, answers('Bring thick gloves!'), buyer('buyerConfirmItemExchanged_v3'),
  ] },
  { listing: 'Match football', buyer: 'Tom', hoursAgo: 66, lines: [offers(5), accepts, ...handOver] },
  { listing: 'Sturdy garden bucket', buyer: 'Tom', hoursAgo: 70, lines: [
    asks('Is the bucket still there?'), answers('Sorry, it turns out that we do need five.'), { by: 'owner', removes: true },
  ] },
]

interface ExampleDirectChat {
  hoursAgo: number
  lines: { from: string; to: string; says?: string; shares?: string }[]
}

// biome-ignore format: one line for each message
export const exampleDirectChats: ExampleDirectChat[] = [
  { hoursAgo: 28, lines: [
    { from: 'Tom', to: 'Maya', says: 'Hi Maya! I have just moved in round the corner. Is there more furniture to come?' },
    { from: 'Maya', to: 'Tom', says: 'Welcome! A bookcase and a desk, once I have emptied them. I will let you know.' },
    { from: 'Tom', to: 'Maya', says: 'Brilliant, thank you.' },
  ] },
  { hoursAgo: 12, lines: [
    { from: 'Leo', to: 'Tom', says: 'You said you wanted to go camping. Have you seen this?' },
    { from: 'Leo', to: 'Tom', shares: 'Two-person tent' },
  ] },
]
