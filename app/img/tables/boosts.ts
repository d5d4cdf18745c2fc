import { color } from '../../store/vocabulary/colors'
import { emoji, icon, type PictureTable, soft } from '../recipes'

// biome-ignore format: one row a line
export const boosts: PictureTable = {
  ic_boost_button: icon('rocket', 20, { color: color.onBrand }),
  img_boost_prompt: emoji('rocket', 44, soft.sand),
}
