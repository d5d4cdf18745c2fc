export const HI_BUTTON_CASES = ['hi-button', 'like-chat-make-offer-button'] as const
export const RADAR_CASES = ['show-radar', 'no-radar'] as const

export interface AbCases {
  abTestHiButton: (typeof HI_BUTTON_CASES)[number]
  abTestRadar: (typeof RADAR_CASES)[number]
}

export type Cases<Case> = readonly [Case, ...Case[]]

export function pickRandomCase<Case>(cases: Cases<Case>): Case {
  return cases[Math.floor(Math.random() * cases.length)] ?? cases[0]
}
