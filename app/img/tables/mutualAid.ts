import { color } from '../../store/vocabulary/colors'
import { disc, emoji, icon, type PictureTable, soft, stack } from '../recipes'

const on = (name: string) => stack(disc(40, soft.rose), emoji(name, 26))

function off(name: string) {
  const figure = emoji(name, 26)
  const body = figure.body.replace(/(fill|stroke)="(?!none)[^"]+"/g, '$1="#B4B4B9"')
  return stack(disc(40, color.hairline), { ...figure, body })
}

export const mutualAid: PictureTable = {
  'help_with-shopping': on('shopping-bags'),
  'help_with-shopping-off': off('shopping-bags'),
  'help_with-mail': on('postbox'),
  'help_with-mail-off': off('postbox'),
  'help_with-chat': on('hot-beverage'),
  'help_with-chat-off': off('hot-beverage'),
  'help_with-supplies': on('pill'),
  'help_with-supplies-off': off('pill'),
  'ic-option-active': stack(disc(20, color.brand), icon('check', 13, { color: color.onBrand, stroke: 3.6 })),
}
