import { color } from '../../store/vocabulary/colors'
import { disc, icon, lines, type Picture, type PictureTable, stack, svg } from '../recipes'

const white = { color: color.onBrand }
const DARK_BUTTON = '#2C2C2E'

const shutter = (middle: Picture, ring: string = color.onBrand) =>
  stack(svg(76, `<circle cx="38" cy="38" r="36" fill="none" stroke="${ring}" stroke-width="4"/>`), middle)

const roundButton = (name: string, ground = DARK_BUTTON, ink: string = color.onBrand) =>
  stack(disc(54, ground), icon(name, 26, { color: ink }))

const overPicture = (sign: Picture, side = 36) => stack(disc(side, 'rgba(0, 0, 0, 0.5)'), sign)

const flashAuto = lines(
  '<path d="M10 2 2 14h6l-1 8 8-12H9z"/><path d="m15.5 22 3.5-8 3.5 8M16.7 19.7h4.6"/>',
  20,
  white,
)

// biome-ignore format: one row a line
export const selling: PictureTable = {
  btn_camera: shutter(disc(60, color.onBrand)),
  btn_no_camera: shutter(disc(60, DARK_BUTTON), DARK_BUTTON),
  btn_video: shutter(disc(60, color.brand)),
  btn_switch_video: roundButton('video'),
  btn_switch_take_photo: roundButton('camera'),
  btn_video_undo: roundButton('undo-2'),
  btn_video_confirm: roundButton('check', color.brand),
  btn_video_confirm_disabled: roundButton('check', DARK_BUTTON, color.textMuted),
  btn_video_rotate: roundButton('rotate-ccw'),
  btn_video_mute: roundButton('volume-2'),
  btn_video_muted: roundButton('volume-x'),
  ic_collections: icon('images', 26, white),
  ic_empty_camera: stack(disc(114, DARK_BUTTON), icon('camera-off', 52, { ...white, stroke: 1.5 })),
  ic_camera_flash_auto: overPicture(flashAuto),
  ic_camera_flash_on: overPicture(icon('zap', 20, { ...white, fill: color.onBrand })),
  ic_camera_flash_off: overPicture(icon('zap-off', 20, white)),
  img_video_hint_arrow: svg([16, 8], `<path d="M0 0h16L9.4 7.2a2 2 0 0 1-2.8 0z" fill="${color.surface}"/>`),
  camera_overlay: svg(400, '<path fill-rule="evenodd" fill="#000" opacity=".6" d="M0 0h400v400H0zM8 200a192 192 0 1 0 384 0a192 192 0 1 0-384 0"/>'),
  icon_take_photo: icon('camera', 28, { color: color.iconMuted, stroke: 1.6 }),
  icon_add_photo: icon('plus', 24, { color: color.iconMuted, stroke: 1.6 }),
  delete_photo: stack(disc(22, color.surface), icon('x', 19, { ...white, stroke: 3.2, disc: color.heading })),
  ic_sell_video: overPicture(icon('play', 16, { ...white, fill: color.onBrand })),
}
