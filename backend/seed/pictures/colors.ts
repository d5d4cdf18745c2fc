const hsl = (hue: number, saturation: number, lightness: number) =>
  `hsl(${Math.round((hue + 360) % 360)},${Math.round(saturation)}%,${Math.round(lightness)}%)`

/** Hue in degrees, the other two in percent, from channels of 0 to 255. */
export function toHsl(red: number, green: number, blue: number) {
  const most = Math.max(red, green, blue)
  const least = Math.min(red, green, blue)
  const angle = Math.atan2(Math.sqrt(3) * (green - blue), 2 * red - green - blue)
  return {
    hue: ((angle * 180) / Math.PI + 360) % 360,
    saturation: most === least ? 0 : (100 * (most - least)) / (255 - Math.abs(most + least - 255)),
    lightness: (most + least) / 5.1,
  }
}

/** Turns the vivid colours of a drawing round the colour wheel; greys, darks, wood and glass stay as they are. */
export const turnHues = (drawing: string, degrees: number) =>
  drawing.replace(/#([0-9a-f]{6})\b/gi, (color, digits: string) => {
    const [red = 0, green = 0, blue = 0] = Buffer.from(digits, 'hex')
    const { hue, saturation, lightness } = toHsl(red, green, blue)
    const woodOrGlass = (hue > 15 && hue < 55) || (hue > 185 && hue < 205)
    const vivid = saturation > 60 && lightness > 30 && !woodOrGlass
    return vivid ? hsl(hue + degrees, saturation * 0.72, lightness * 0.86) : color
  })

/** Shades of one hue, from the lightest to the deepest. */
export interface Palette {
  glow: string
  wall: string
  shape: string
  floor: string
  deep: string
}

export const paletteOf = (hue: number, saturation: number): Palette => ({
  glow: hsl(hue, saturation + 10, 96),
  wall: hsl(hue, saturation, 88),
  shape: hsl(hue, saturation - 4, 80),
  floor: hsl(hue, saturation - 12, 73),
  deep: hsl(hue, saturation - 22, 36),
})

/** Blush, peach, butter, sage, mint, sky, periwinkle, lilac. */
export const GROUNDS = [
  [352, 72],
  [22, 84],
  [44, 84],
  [105, 36],
  [165, 46],
  [202, 68],
  [228, 68],
  [272, 52],
] as const
