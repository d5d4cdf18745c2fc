/** Markup that is safe to send as it stands. */
export class Html {
  constructor(readonly markup: string) {}
}

type Insert = Html | string | number | false | null | undefined | readonly Insert[]

/** Escapes whatever is inserted, except other `html` pieces. Quote every attribute. */
export const html = (texts: TemplateStringsArray, ...inserts: Insert[]) =>
  new Html(texts.reduce((markup, text, index) => markup + render(inserts[index - 1]) + text))

function render(insert: Insert): string {
  if (insert instanceof Html) return insert.markup
  if (insert === false || insert === null || insert === undefined) return ''
  if (typeof insert === 'object') return insert.map(render).join('')
  return String(insert).replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`)
}
