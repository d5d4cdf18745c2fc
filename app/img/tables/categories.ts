/*
 * Builds two pictures for each category from one emoji and one soft ground: a round shortcut,
 * where the emoji takes 60% of the disc, and a wide tile in the matching deep tone. A tile's
 * layers share one box of 184 by 80, so their coordinates are the tile's own. Its two discs reach
 * past the right and bottom edges and are cut off there, while the emoji covers x from 137 to 179.
 * The rows are spread into one object, where a repeated name would silently replace the earlier
 * picture before readTables could notice it.
 */
import { at, disc, emoji, type PictureTable, panel, soft, stack, svg } from '../recipes'

/** For each soft ground the deep tone on which a white label can be read. */
const DEEP = {
  [soft.rose]: '#C8485A',
  [soft.peach]: '#BF5620',
  [soft.sand]: '#A06A0A',
  [soft.mint]: '#25805A',
  [soft.sky]: '#2B74B8',
  [soft.lilac]: '#7558C0',
}
/**
 * Only grounds with a deep tone are allowed, so the lookup in tile always finds a colour;
 * soft.stone, which has none, fails the type check. This works because soft is declared "as
 * const": with plain strings as its values, the keys would widen and any colour would pass.
 */
type Ground = keyof typeof DEEP

/** A tile of the category grid. The emoji keeps to the right, clear of the label. */
const tile = (name: string, ground: Ground) =>
  stack(
    panel([184, 80], DEEP[ground]),
    svg(
      [184, 80],
      at(172, 46, disc(116, '#FFFFFF1F')) + at(172, 46, disc(88, ground)) + at(158, 44, emoji(name, 42)),
    ),
  )

/** A category's round shortcut and its tile. */
const category = (shortcut: string, photo: string, name: string, ground: Ground): PictureTable => ({
  [`ic-landing-${shortcut}`]: emoji(name, 60, ground),
  [`ic-categorytab-photo-${photo}`]: tile(name, ground),
})

// biome-ignore format: one row a line
export const categories: PictureTable = {
  ...category('baby-child', 'baby-and-child', 'baby-bottle', soft.sky),
  ...category('bicycles', 'bicycles', 'bicycle', soft.mint),
  ...category('scooters-cars', 'scooters-and-cars', 'automobile', soft.peach),
  ...category('community', 'community', 'handshake', soft.lilac),
  ...category('crafts-art', 'craft-and-art', 'artist-palette', soft.sand),
  ...category('fasion-for-her', 'fashion-for-her', 'dress', soft.rose),
  ...category('fashion-for-him', 'fashion-for-him', 't-shirt', soft.sky),
  ...category('garden', 'garden', 'potted-plant', soft.mint),
  ...category('health-beauty', 'health-and-beauty', 'lipstick', soft.lilac),
  ...category('home-furniture', 'home-and-furniture', 'couch-and-lamp', soft.peach),
  ...category('jobs', 'jobs', 'briefcase', soft.sand),
  ...category('kitchen', 'kitchen', 'cooking', soft.rose),
  ...category('mobile-phones', 'mobile-phones', 'mobile-phone', soft.sky),
  ...category('music-movies-books', 'music-movies-books', 'books', soft.sand),
  ...category('pet-supplies', 'pet-supplies', 'dog-face', soft.mint),
  ...category('photography-cameras', 'photography', 'camera', soft.lilac),
  ...category('flat-houses', 'flats-and-houses', 'house-with-garden', soft.sky),
  ...category('services', 'services', 'bellhop-bell', soft.rose),
  ...category('sports-outdoors', 'sports-and-outdoors', 'soccer-ball', soft.mint),
  ...category('tablets-computers', 'tablets-and-computers', 'laptop', soft.lilac),
  ...category('tools-diy', 'tools-and-diy', 'hammer-and-wrench', soft.sand),
  ...category('toys', 'toys', 'teddy-bear', soft.rose),
  ...category('tv-audio', 'tv-and-audio', 'television', soft.peach),
  ...category('video-games', 'video-games', 'video-game', soft.sky),
  ...category('vintage-antiques', 'vintage-and-antiques', 'mantelpiece-clock', soft.mint),
  ...category('everything-else', 'everything-else', 'package', soft.lilac),
}
