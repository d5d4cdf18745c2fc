// What the messages compiled by scripts/compileMessages.ts are made of.
import { groupDigits } from './decimals'

export const METRES_PER_MILE = 1609.344

type ArgumentValue = string | number | boolean | null | undefined

/** The named arguments of a message. One that is left out inserts nothing. */
export type MessageArgs = Readonly<Record<string, ArgumentValue>>

/** Only compiled messages make links, so nothing that people wrote can pass for one. */
export class Link {
  readonly label: string
  readonly target: string

  constructor(label: string, target: ArgumentValue) {
    this.label = label
    this.target = String(target ?? '')
  }

  toString(): string {
    return `[${this.label}](${this.target})`
  }
}

export type Piece = ArgumentValue | Link

export type Message = string | ((args: MessageArgs) => Piece[])

export const max = (value: ArgumentValue, limit: number): Piece =>
  Number(value) > limit ? `${limit}+` : value

export const metresAsMiles = (metres: ArgumentValue): Piece =>
  `${groupDigits(String(Math.round(Number(metres ?? 0) / METRES_PER_MILE)))} miles`
