import { saveFile } from '../../storage/files'
import type { snapshots as declared } from './snapshots'

export const snapshots: typeof declared = {
  async capture(view, { width }) {
    const { default: html2canvas } = await import('html2canvas')
    const element = view as unknown as HTMLElement
    const canvas = await html2canvas(element, {
      scale: width / element.offsetWidth,
      logging: false,
      useCORS: true,
      // The library draws from a copy of the page, which would otherwise load every picture of every open screen.
      ignoreElements: (other) =>
        document.body.contains(other) && !other.contains(element) && !element.contains(other),
      onclone: (copy) => {
        // Words are measured in the copy, which lacks the fonts that a script has added.
        for (const font of document.fonts) copy.fonts.add(font)
        return Promise.all([...copy.images].map((picture) => picture.decode()))
      },
    })
    const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
    if (!png) throw new Error('The view could not be drawn')
    return (await saveFile(png, { name: 'snapshot.png' })).url
  },
}
