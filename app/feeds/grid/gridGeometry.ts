// The grid's arithmetic. A line is a row of a vertical grid, or one cell of a horizontal one; "along" is the
// direction of scrolling.

export interface Size {
  width: number
  height: number
}

export interface GridShape {
  horizontal: boolean
  cellsPerLine: number
  spacing: number
  cell: Size
  /** From the start of one line to the start of the next. */
  pitch: number
}

/** Positions from `first` up to, but without, `end`. */
export interface Range {
  first: number
  end: number
}

/** Every cell is a square photo above a band of text, which is `band` high. */
export function shapeOf(
  frame: Size,
  horizontal: boolean,
  columns: number,
  spacing: number,
  band: number,
): GridShape {
  const side = horizontal ? frame.height - band : (frame.width - spacing * (columns + 1)) / columns
  const cell = { width: Math.max(side, 0), height: Math.max(side, 0) + band }
  const pitch = (horizontal ? cell.width : cell.height) + spacing
  return { horizontal, cellsPerLine: horizontal ? 1 : columns, spacing, cell, pitch }
}

export const lengthOf = ({ cellsPerLine, pitch }: GridShape, count: number): number =>
  Math.ceil(count / cellsPerLine) * pitch

/** Where a cell stands within its section. */
export function placeOf({ horizontal, cellsPerLine, spacing, cell, pitch }: GridShape, position: number) {
  const along = Math.floor(position / cellsPerLine) * pitch
  if (horizontal) return { left: along, top: 0 }
  return { left: spacing + (position % cellsPerLine) * (cell.width + spacing), top: along }
}

/** The cells that show between two offsets into their section, with at least `share` of their length. */
export function cellsBetween(shape: GridShape, count: number, from: number, to: number, share = 0): Range {
  const { cellsPerLine, pitch, spacing } = shape
  const needed = (pitch - spacing) * share
  const firstLine = Math.ceil((from + needed + spacing) / pitch) - 1
  const lastLine = Math.floor((to - needed) / pitch)
  const clamp = (line: number) => Math.min(Math.max(line * cellsPerLine, 0), count)
  return { first: clamp(firstLine), end: clamp(Math.max(lastLine + 1, firstLine)) }
}

export const positionsOf = ({ first, end }: Range): number[] =>
  Array.from({ length: end - first }, (_, step) => first + step)

/** A width near 100 at which 40 to 60 % of the last shortcut shows, so that people see that the strip scrolls. */
export function shortcutWidth(stripWidth: number): number {
  const whole = Math.floor(stripWidth / 100)
  const part = stripWidth - whole * 100
  if (part > 60) return stripWidth / (whole + 0.6)
  if (part >= 40) return 100
  const narrower = stripWidth / (whole + 0.4)
  return narrower > 82 ? narrower : stripWidth / (whole - 0.4)
}
