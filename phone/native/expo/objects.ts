import type { ExpoModule } from '../../machine/expoSources'
import { guarded } from '../engine'
import { complain, setup } from '../machine'

type Handler = (...values: never[]) => void

export class EventEmitter {
  readonly handlers = new Map<string, Set<Handler>>()

  addListener(name: string, handler: Handler) {
    const all = this.handlers.get(name) ?? new Set<Handler>()
    this.handlers.set(name, all.add(handler))
    return { remove: () => void all.delete(handler) }
  }
  removeListener(name: string, handler: Handler) {
    this.handlers.get(name)?.delete(handler)
  }
  removeAllListeners(name: string) {
    this.handlers.delete(name)
  }
  emit(name: string, ...values: unknown[]) {
    for (const handler of [...(this.handlers.get(name) ?? [])]) guarded(handler)(...(values as never[]))
  }
  listenerCount(name: string) {
    return this.handlers.get(name)?.size ?? 0
  }
}

export class SharedObject extends EventEmitter {
  release() {}
}
export class SharedRef extends SharedObject {}
export class NativeModule extends EventEmitter {
  removeListeners() {}
}

/** What a module does, and the classes and views that it brings along. */
export interface ModuleDouble {
  module?: Record<string, unknown>
  classes?: Record<string, new (...values: never[]) => SharedObject>
  view?: Record<string, unknown>
}

type Members = Pick<ExpoModule, 'functions' | 'properties'>

const missing = (name: string, isAsync: boolean) => () => {
  complain('not doubled', name)
  return isAsync ? Promise.resolve() : undefined
}

/** Adds the functions that the Kotlin source declares and a double lacks. Complains of those that the source lacks. */
function complete(name: string, double: object, { functions, properties }: Members) {
  const foreign = Object.keys(Object.getOwnPropertyDescriptors(double)).filter(
    (member) => member !== 'constructor' && !functions[member] && !properties.includes(member),
  )
  if (foreign.length > 0) complain('double is wrong', `${name} has no ${foreign}`)
  for (const [member, { isAsync }] of Object.entries(functions))
    if (!Object.hasOwn(double, member))
      Object.assign(double, { [member]: missing(`${name}.${member}`, isAsync) })
}

export const made: Record<string, EventEmitter & Record<string, unknown>> = {}

/** Makes all modules. A function without a double complains when the app calls it. */
export function makeModules(doubles: Record<string, ModuleDouble>) {
  for (const [name, declared] of Object.entries(setup.expo)) {
    const { module = {}, classes = {}, view = {} } = doubles[name] ?? {}
    complete(name, module, declared)
    const instance = Object.assign(new NativeModule(), module)
    for (const [className, members] of Object.entries(declared.classes)) {
      const Double = classes[className] ?? class extends SharedRef {}
      complete(`${name}.${className}`, Double.prototype, members)
      Object.assign(instance, { [className]: Double })
    }
    const views = Object.entries(declared.views).map(([viewName, members]) => {
      const functions = { ...view }
      complete(`${name} ${viewName}`, functions, members)
      return [viewName, functions] as const
    })
    const prototypes = views.flatMap(([viewName, functions]) => [
      [name, functions],
      [`${name}_${viewName}`, functions],
    ])
    made[name] = Object.assign(instance, {
      __expo_module_name__: name,
      ViewPrototypes: Object.fromEntries(prototypes),
    })
  }
  const unknown = Object.keys(doubles).filter((name) => !setup.expo[name])
  if (unknown.length > 0) complain('double is wrong', `Expo has no ${unknown}`)
}
