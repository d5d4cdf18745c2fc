import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'

interface Members {
  /** Each function by its name, and whether it returns a promise. */
  functions: Record<string, { isAsync: boolean; isStatic: boolean }>
  properties: string[]
  events: string[]
}

export interface ExpoModule extends Members {
  classes: Record<string, Members>
  views: Record<string, Members>
}

const noMembers = (): ExpoModule => ({ functions: {}, properties: [], events: [], classes: {}, views: {} })

const withoutComments = (text: string) =>
  text.replace(/\/\*[\s\S]*?\*\//g, '').replace(/(^|[^:"])\/\/.*$/gm, '$1')

/** Where the block that begins at `open` ends. */
function endOfBlock(text: string, open: number): number {
  let depth = 0
  for (const { 0: sign, index } of text.slice(open).matchAll(/"(?:\\.|[^"\\])*"|[{}]/g)) {
    if (sign === '{') depth++
    if (sign === '}' && --depth === 0) return open + index
  }
  return text.length
}

const DECLARATION =
  /\b(Static)?(Async)?(Function|Property|Constant|Events|Class|View|Prop|Name)(?:<[^>]*>)?\s*(?:\(([^)]*)\)|(?=\{))/g

/** Reads what a `ModuleDefinition` block declares, and returns the module's name. */
function readBlock(body: string, into: ExpoModule, constants: Map<string, string>): string | undefined {
  let moduleName: string | undefined
  const declarations = new RegExp(DECLARATION)
  for (let found = declarations.exec(body); found; found = declarations.exec(body)) {
    const [whole, isStatic, isAsync, kind, inside = ''] = found
    const end = found.index + whole.length
    const quoted = [...inside.matchAll(/"([^"]+)"/g)].map(([, text = '']) => text)
    const names =
      quoted.length > 0 ? quoted : inside.split(',').flatMap((name) => constants.get(name.trim()) ?? [])
    const [name = /(\w+)::class/.exec(inside)?.[1] ?? /<(\w+)>/.exec(whole)?.[1] ?? ''] = names
    if (kind === 'Name') moduleName ??= name
    else if (kind === 'Events') into.events.push(...names)
    else if (kind === 'Function') into.functions[name] = { isAsync: !!isAsync, isStatic: !!isStatic }
    else if (kind !== 'Class' && kind !== 'View') into.properties.push(name)
    else {
      const open = body.indexOf('{', end)
      if (open < 0 || body.slice(end, open).trim()) continue
      const close = endOfBlock(body, open)
      const nested = noMembers()
      readBlock(body.slice(open + 1, close), nested, constants)
      into[kind === 'Class' ? 'classes' : 'views'][name] = nested
      declarations.lastIndex = close
    }
  }
  return moduleName
}

const kotlinIn = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.kt'))
    .map((name) => withoutComments(readFileSync(join(folder, name), 'utf8')))

/**
 * What Expo's native modules offer on Android, as their Kotlin sources declare it. So a double can have nothing
 * that a phone lacks.
 */
export function readExpoModules(): Record<string, ExpoModule> {
  const modules: Record<string, ExpoModule> = {}
  for (const name of readdirSync('node_modules').filter((entry) => entry.startsWith('expo'))) {
    const folder = join('node_modules', name, 'android/src/main')
    if (!existsSync(folder) || !existsSync(join('node_modules', name, 'expo-module.config.json'))) continue
    const sources = kotlinIn(folder)
    const constants = new Map(
      sources.flatMap((text) =>
        [...text.matchAll(/val (\w+)(?:: String)? = "([^"]+)"/g)].map(
          ([, key = '', value = '']) => [key, value] as const,
        ),
      ),
    )
    for (const text of sources) {
      for (const { index } of text.matchAll(/ModuleDefinition\s*\{/g)) {
        const open = text.indexOf('{', index)
        const found = noMembers()
        const moduleName = readBlock(text.slice(open + 1, endOfBlock(text, open)), found, constants)
        if (moduleName) modules[moduleName] = found
      }
    }
  }
  return modules
}
