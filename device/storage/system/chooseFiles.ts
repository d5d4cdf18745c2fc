/** Opens the browser's file chooser. There are no files when the person cancels. */
export function chooseFiles(wanted: { accept: string; multiple: boolean }) {
  if (navigator.userActivation?.isActive === false)
    throw new DOMException('The chooser needs a tap', 'NotAllowedError')
  const input = Object.assign(document.createElement('input'), { type: 'file', hidden: true, ...wanted })
  // Safari tells nothing about a field that is not on the page.
  document.body.append(input)
  return new Promise<File[]>((resolve) => {
    input.onchange = input.oncancel = () => {
      resolve([...(input.files ?? [])])
      input.remove()
    }
    input.click()
  })
}
