import { parseArgs } from 'node:util'
import { suspendAccount } from '../accounts/leaving'
import type { Services } from '../context'
import { closeAtLink } from './closing'
import { recordAtLink } from './linked'
import { closeSupport, openSupport } from './support'

type Command = (services: Services, target: string, isUndone?: boolean) => Promise<string>

/** Each returns what it did. */
export const commands: Record<'support' | 'close' | 'suspend', Command> = {
  async support(services, address, isUndone) {
    if (isUndone) {
      await closeSupport(services)
      return 'Nobody can log in as support any more.'
    }
    const password = await openSupport(services, address)
    return `Log in to the app as ${address} with the password ${password}\nEarlier logins of support have ended.`
  },

  close: ({ transaction }, link, isUndone) =>
    transaction(async (context) => {
      const closed = await closeAtLink(context, link, !isUndone)
      return `${closed} is ${isUndone ? 'back' : 'taken down, and its owner cannot put it back'}.`
    }),

  suspend: ({ transaction }, link, isUndone) =>
    transaction(async (context) => {
      const { _id, display_full_name } = await recordAtLink(context, link, ['tolvane_user'])
      await suspendAccount(context, _id, !isUndone)
      return isUndone
        ? `${display_full_name} can log in again.`
        : `${display_full_name} is shut out, and what they sell is hidden.`
    }),
}

/** What a command line asks for. Without a "--" before it, npm keeps "--undo" for itself. */
export function readOrder(args: string[], undoKeptByNpm?: string) {
  const { positionals, values } = parseArgs({
    args,
    allowPositionals: true,
    options: { undo: { type: 'boolean' } },
  })
  const [name, ...targets] = positionals as [keyof typeof commands, ...string[]]
  const isUndone = !!values.undo || !!undoKeptByNpm
  if (name === 'support' && isUndone) return { name, targets: [''], isUndone }
  if (targets.length === 0)
    throw new Error(`Say for what: npm run ${name} -- ${name === 'support' ? 'you@example.com' : '<link>'}`)
  return { name, targets, isUndone }
}
