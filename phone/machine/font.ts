import { readFileSync } from 'node:fs'

/** The widths of a TrueType font's characters in em, by their code. */
function widthsIn(file: string): Record<number, number> {
  const data = readFileSync(file)
  const tables = new Map<string, number>()
  for (let at = 12; at < 12 + 16 * data.readUInt16BE(4); at += 16)
    tables.set(data.toString('latin1', at, at + 4), data.readUInt32BE(at + 8))
  const table = (name: string) => tables.get(name) ?? 0
  const unitsInEm = data.readUInt16BE(table('head') + 18)
  const measures = data.readUInt16BE(table('hhea') + 34)
  const widthOf = (glyph: number) =>
    data.readUInt16BE(table('hmtx') + 4 * Math.min(glyph, measures - 1)) / unitsInEm

  const widths: Record<number, number> = {}
  const readSegments = (map: number) => {
    const count = data.readUInt16BE(map + 6) / 2
    const field = (column: number, segment: number) => map + 14 + 2 * (column * count + segment)
    for (let segment = 0; segment < count; segment++) {
      const end = data.readUInt16BE(field(0, segment))
      // Two bytes of padding stand after the first column.
      const start = data.readUInt16BE(field(1, segment) + 2)
      const delta = data.readUInt16BE(field(2, segment) + 2)
      const offsetAt = field(3, segment) + 2
      const offset = data.readUInt16BE(offsetAt)
      for (let code = start; code <= end && code < 0xffff; code++) {
        const glyph = offset
          ? data.readUInt16BE(offsetAt + offset + 2 * (code - start))
          : (code + delta) & 0xffff
        if (glyph) widths[code] = widthOf(glyph)
      }
    }
  }
  for (let index = 0; index < data.readUInt16BE(table('cmap') + 2); index++) {
    const map = table('cmap') + data.readUInt32BE(table('cmap') + 8 + 8 * index)
    if (data.readUInt16BE(map) === 4) readSegments(map)
  }
  return widths
}

const FONTS = 'node_modules/@expo-google-fonts/arimo'
export const FONT_FILES = {
  regular: `${FONTS}/400Regular/Arimo_400Regular.ttf`,
  bold: `${FONTS}/700Bold/Arimo_700Bold.ttf`,
}

export const readFont = () => ({ regular: widthsIn(FONT_FILES.regular), bold: widthsIn(FONT_FILES.bold) })
