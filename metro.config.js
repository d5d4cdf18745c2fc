const { join } = require('node:path')
const { getDefaultConfig } = require('expo/metro-config')

const config = getDefaultConfig(__dirname)
config.resolver.assetExts.push('woff2')

// Settings are written into the modules that read them, so a cached module is good for these values only.
config.cacheVersion = JSON.stringify(
  Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_')),
)

// In the browser a module runs when it is first used, so the start pays only for what it needs.
config.transformer.getTransformOptions = async (_entries, { platform }) => ({
  transform: { experimentalImportSupport: true, inlineRequires: platform === 'web' },
})

// Expo takes the entry from package.json alone, so another one (see `buildWeb`) is slipped in for it.
const appEntry = join(__dirname, 'index.ts')
const entry = join(__dirname, process.env.WEB_ENTRY ?? 'index.ts')

// In the browser the app's own pictures are drawings inside its scripts: sharp on any screen, and there
// whenever the app is. And the start has no use for the lists that the library can animate.
config.resolver.resolveRequest = (context, name, platform) => {
  if (platform === 'web' && /Animated(Flat|Section)List$/.test(name)) return { type: 'empty' }
  const wanted = platform === 'web' ? name.replace(/(img\/generated\/.+)\.(png|gif)$/, '$1.js') : name
  const found = context.resolveRequest(context, wanted, platform)
  return found.filePath === appEntry ? { ...found, filePath: entry } : found
}

module.exports = config
