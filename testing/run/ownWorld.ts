// Vitest runs each test file in a JavaScript realm of its own, while Node's errors and copies come from the outer one.
// This makes `instanceof` recognise them all the same, as it does in the app and the back end.
const isInstance = Function.prototype[Symbol.hasInstance]
for (const type of [Error, Date]) {
  const outside = structuredClone(new type()).constructor
  Object.defineProperty(type, Symbol.hasInstance, {
    value(this: unknown, one: unknown): boolean {
      return isInstance.call(this, one) || (this === type && isInstance.call(outside, one))
    },
  })
}
