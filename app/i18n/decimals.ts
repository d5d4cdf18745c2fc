// Arithmetic on the digits that a number shows: in binary, 1.1 rounded up to one decimal is 1.2.

function movePoint(value: number, places: number): number {
  const [digits, exponent = 0] = String(value).split('e')
  return Number(`${digits}e${Number(exponent) + places}`)
}

const halfUp = (value: number) => Number(value.toFixed(0))

export const roundDecimals = (value: number, decimals: number, round: (value: number) => number = halfUp) =>
  movePoint(round(movePoint(value, decimals)), -decimals)

/** Puts a comma between groups of digits of the whole part. */
export function groupDigits(text: string, groupLength = 3): string {
  const groupStart = new RegExp(`\\B(?=(?:\\d{${groupLength}})+$)`, 'g')
  return text.replace(/\d+/, (wholePart) => wholePart.replace(groupStart, ','))
}
