import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { COUNTRY_ROWS, hasFlag } from '../app/i18n/countryTable'
import { CURRENCY_SYMBOLS, flagRegionOfCurrency } from '../app/i18n/currencyTable'
import { svgAddress } from '../app/img/svgAddress'
import { makeWhenStale } from './freshness'

const FOLDER = 'app/i18n/generated/flags'
const DRAWINGS = 'node_modules/country-flag-icons'
/** Sharp at 32 points wide on the densest screens. */
const SIZE = { width: 96, height: 64 }
const DECLARATION = "export const flags: Record<string, import('react-native').ImageSourcePropType>\n"

const drawingOf = (region: string) => join(DRAWINGS, '3x2', `${region}.svg`)

/** For phones a picture file for each flag; for browsers one module that holds the drawings. */
export function drawFlags(): Promise<void> {
  const regions = [
    ...new Set([
      ...COUNTRY_ROWS.filter(hasFlag).map(([isoCode]) => isoCode),
      ...Object.keys(CURRENCY_SYMBOLS).flatMap((code) => flagRegionOfCurrency(code) ?? []),
    ]),
  ]

  return makeWhenStale({
    folder: FOLDER,
    sources: [join(DRAWINGS, 'package.json'), 'scripts/drawFlags.ts'],
    settings: regions,
    async make() {
      await Promise.all(
        regions.map((region) =>
          sharp(drawingOf(region))
            .resize(SIZE)
            .png({ palette: true, effort: 1 })
            .toFile(join(FOLDER, `${region}.png`)),
        ),
      )
      const imports = regions.map((region) => `import ${region} from './${region}.png'\n`).join('')
      writeFileSync(join(FOLDER, 'index.js'), `${imports}export const flags = { ${regions.join(', ')} }\n`)
      const drawn = regions.map((region) => [
        region,
        { uri: svgAddress(readFileSync(drawingOf(region), 'utf8')), ...SIZE },
      ])
      writeFileSync(
        join(FOLDER, 'index.web.js'),
        `export const flags = ${JSON.stringify(Object.fromEntries(drawn))}\n`,
      )
      writeFileSync(join(FOLDER, 'index.d.ts'), DECLARATION)
    },
  })
}
