import { useState } from 'react'
import { queue } from '../../device/core/settling'

/**
 * For controls without a save button. They show what is stored, and over it the changes that are on their way:
 * so a control moves at once, no earlier reply moves it back, and it returns when its save fails.
 */
export function useSavedAtOnce<Values extends object>(
  stored: Values,
  save: (change: Partial<Values>) => Promise<unknown>,
) {
  const [underWay, setUnderWay] = useState<Partial<Values>[]>([])
  // A quick second tap must not overtake the first.
  const [inTurn] = useState(queue)
  const shown: Values = Object.assign({}, stored, ...underWay)

  async function change(changed: Partial<Values>) {
    setUnderWay((changes) => [...changes, changed])
    await inTurn(() => save(changed)).finally(() =>
      setUnderWay((changes) => changes.filter((other) => other !== changed)),
    )
  }
  return [shown, change] as const
}
