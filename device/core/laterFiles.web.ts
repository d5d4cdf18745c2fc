import type * as Declared from './laterFiles'

const networkReturns = () => new Promise((resolve) => addEventListener('online', resolve, { once: true }))

/** The server lets browsers cache these files for good, so reading one to its end is enough to keep it. */
async function keep(address: string): Promise<void> {
  try {
    await (await fetch(address, { priority: 'low' })).blob()
  } catch {
    await networkReturns()
    await keep(address)
  }
}

/** The build lists them in the page (scripts/expo.ts). They load one at a time, to leave the line to the listings. */
export const keepLaterFiles: typeof Declared.keepLaterFiles = async () => {
  const listed = document.querySelector<HTMLMetaElement>('meta[name=later-files]')?.content
  for (const address of listed?.split(' ') ?? []) await keep(address)
}
