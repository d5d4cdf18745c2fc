import type { CategoryKey } from '../../contract/listings/categories'
import type { DmControl, ShopTheme, VERIFIED_FLAGS } from '../../contract/people/peopleRecords'
import { fixedId } from './fixedId'

type Verification = (typeof VERIFIED_FLAGS)[number] extends `${infer Kind}_verified` ? Kind : never

export interface ExamplePerson {
  fullName: string
  /** Emoji names: the face, and the things on the cover. */
  face: string
  things: string[]
  introduction: string
  verified: Verification[]
  /** The categories whose listings are theirs. */
  sells: CategoryKey[]
  shop?: { name: string; theme: ShopTheme }
  /** The name of one of their listings. */
  features?: string
  website?: string
  /** With calling code. All are from a range that is never given out. */
  phone: string
  email?: string
  messagesFrom?: DmControl
  absence?: 'snoozed' | 'closed'
}

const themeOf = (main: string, tint: string): ShopTheme => ({
  navigation_bar: main,
  navigation_bar_text: '#ffffff',
  shop_name: main,
  background: tint,
  text: '#333333',
  tab_highlight: main,
  tab_inactive_color: '#6b6b70',
  tab_background: '#ffffff',
})

export const seller = {
  fullName: 'Maya Okafor',
  face: 'woman-curly-hair-medium-dark',
  things: ['bicycle', 'couch-and-lamp', 'potted-plant', 'teapot'],
  introduction:
    'Making room in a small flat, one good thing at a time. Usually home after five, with the kettle on.',
  verified: ['mobile', 'email', 'location'],
  sells: ['home-furniture', 'bicycles', 'kitchen'],
  features: 'Blue sofa and reading lamp',
  phone: '447700900001',
  email: 'maya@example.com',
} satisfies ExamplePerson

export const buyer = {
  fullName: 'Tom Whitlock',
  face: 'man-beard-light',
  things: ['guitar', 'tent', 'hot-beverage', 'books'],
  introduction: 'New to the area and furnishing a first home. Happy to collect, and always on time.',
  verified: ['mobile', 'email'],
  sells: ['video-games', 'fashion-for-him'],
  phone: '447700900002',
  email: 'tom@example.com',
} satisfies ExamplePerson

export const examplePeople: ExamplePerson[] = [
  seller,
  buyer,
  {
    fullName: 'Rosie Hartley',
    face: 'woman-red-hair-light',
    things: ['dress', 'handbag', 'womans-hat', 'yarn'],
    introduction: 'Clothes with a past and plenty of future. Everything is washed, mended and ready to wear.',
    verified: ['mobile', 'facebook', 'location'],
    sells: ['fashion-for-her', 'crafts-art', 'health-beauty'],
    shop: { name: 'Rosie’s Rail', theme: themeOf('#b8436b', '#fff3f6') },
    features: 'Cornflower summer dress',
    website: 'https://example.com/rosies-rail',
    phone: '447700900003',
  },
  {
    fullName: 'Arthur Pembry',
    face: 'old-man-light',
    things: ['mantelpiece-clock', 'radio', 'amphora', 'camera'],
    introduction:
      'Retired clockmaker. If it ticks, clicks or hums, I have probably had it apart and made it better.',
    verified: ['mobile', 'location'],
    sells: ['vintage-antiques', 'photography', 'tvs-audio'],
    shop: { name: 'Arthur’s Attic', theme: themeOf('#7a5230', '#fbf5ec') },
    features: '35 mm film camera',
    phone: '447700900004',
  },
  {
    fullName: 'Priya Nandakumar',
    face: 'woman-medium',
    things: ['sunflower', 'potted-plant', 'tulip', 'seedling'],
    introduction: 'I always sow too much. Ask me anything about growing things on a balcony.',
    verified: ['mobile', 'google', 'location'],
    sells: ['garden', 'community'],
    shop: { name: 'The Potting Shed', theme: themeOf('#2f7d55', '#f1f9f2') },
    features: 'Young lemon tree in a pot',
    website: 'https://example.org/potting-shed',
    phone: '447700900005',
  },
  {
    fullName: 'Kwame Ansah',
    face: 'man-curly-hair-dark',
    things: ['automobile', 'motor-scooter', 'toolbox', 'wheel'],
    introduction: 'Mechanic by day, tinkerer by night. Test drives and honest answers are free.',
    verified: ['mobile', 'apple', 'location'],
    sells: ['scooters-cars', 'tools-diy'],
    phone: '447700900006',
  },
  {
    fullName: 'Samira Haddou',
    face: 'woman-curly-hair-medium',
    things: ['teddy-bear', 'locomotive', 'kite', 'balloon'],
    introduction: 'Mum of three who grow faster than I can list their things. Bundles are welcome.',
    verified: ['mobile', 'facebook'],
    sells: ['baby-child', 'toys'],
    phone: '447700900007',
    messagesFrom: 'my_followers',
  },
  {
    fullName: 'Leo Marchetti',
    face: 'man-curly-hair-light',
    things: ['saxophone', 'drum', 'violin', 'musical-notes'],
    introduction: 'Music teacher with more instruments than hands. Come and play before you buy.',
    verified: ['mobile', 'google'],
    sells: ['music-movies-books', 'services'],
    phone: '447700900008',
  },
  {
    fullName: 'Mei Lindqvist',
    face: 'woman-light',
    things: ['laptop', 'camera', 'headphone', 'hot-beverage'],
    introduction: 'I give good gadgets a second life. All are tested, wiped and fairly priced.',
    verified: ['mobile', 'apple'],
    sells: ['mobile-phones', 'tablets-computers', 'sports-outdoors', 'pet-supplies'],
    phone: '447700900009',
  },
  {
    fullName: 'Grace Adeyemi',
    face: 'old-woman-medium-dark',
    things: ['house-with-garden', 'bouquet', 'old-key', 'cat'],
    introduction: 'Forty years on the same street. If there is a room or a job going, I have heard of it.',
    verified: ['mobile', 'location'],
    sells: ['property', 'jobs'],
    phone: '447700900010',
    messagesFrom: 'nobody',
  },
  {
    fullName: 'Finn Gallacher',
    face: 'man-red-hair-light',
    things: ['luggage', 'backpack', 'compass', 'sailboat'],
    introduction: 'Off travelling for a while, so answers may be slow.',
    verified: ['mobile'],
    sells: ['everything-else'],
    phone: '447700900011',
    absence: 'snoozed',
  },
  {
    fullName: 'Nora Vance',
    face: 'woman-white-hair-light',
    things: ['books', 'teapot'],
    introduction: 'Moved to the seaside.',
    verified: [],
    sells: [],
    phone: '447700900012',
    absence: 'closed',
  },
]

export const personId = ({ fullName }: ExamplePerson) => fixedId(`person ${fullName}`)
