import type * as Declared from './closingQuestion'

const ask = (event: Event) => event.preventDefault()

export const askBeforeClosing: typeof Declared.askBeforeClosing = () => {
  addEventListener('beforeunload', ask)
  return () => removeEventListener('beforeunload', ask)
}
