/** What is chosen after a tap on `id`, in the order of choosing. */
export const toggled = (selection: readonly string[], id: string) =>
  selection.includes(id) ? selection.filter((other) => other !== id) : [...selection, id]
