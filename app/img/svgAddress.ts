/** A drawing as an address that holds it. A picture inside a script needs no request, and is never missing. */
export const svgAddress = (drawing: string) =>
  `data:image/svg+xml,${drawing.trim().replace(/\s+/g, ' ').replaceAll('"', "'").replace(/[%#]/g, encodeURIComponent)}`
