import { at, disc, emoji, type PictureTable, panel, soft, stack, svg } from '../recipes'

/** A tile of the category grid. It is cut to its cell, so the emoji keeps to the middle. */
function tile(name: string, ground: string) {
  const glow = '#FFFFFF80'
  const bubbles = svg(
    180,
    at(22, 40, disc(26, glow)) + at(160, 132, disc(34, glow)) + at(152, 44, disc(10, glow)),
  )
  return stack(panel(180, ground), bubbles, disc(104, glow), emoji(name, 68))
}

/** A category's round shortcut and its tile. */
const category = (shortcut: string, photo: string, name: string, ground: string): PictureTable => ({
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
