/** What is chosen after a tap on `id`, in the order of choosing. */
export const toggled = <Id extends string>(selection: readonly Id[], id: Id) =>
  selection.includes(id) ? selection.filter((other) => other !== id) : [...selection, id]
