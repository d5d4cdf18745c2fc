import { z } from 'zod'
import type { ServerFunctions } from '../../contract/functions'
import type { Operation } from '../api/answerCall'
import type { Access, Call } from '../api/call'
import { checked, malformed } from '../refusals'
import { accountFunctions } from './account'
import { appFunctions } from './app'
import { audienceFunctions } from './audience'
import { boostFunctions } from './boosts'
import { chatFunctions } from './chats'
import { dealFunctions } from './deals'
import type { Family } from './family'
import { feedFunctions } from './feeds'
import { groupFunctions } from './groups'
import { linkFunctions } from './links'
import { listingFunctions } from './listings'
import { loginFunctions } from './login'
import { mutualAidFunctions } from './mutualAid'
import { payPalFunctions } from './payPal'
import { searchAlertFunctions } from './searchAlerts'
import { sellingFunctions } from './selling'
import { sessionFunctions } from './session'
import { shopFunctions } from './shops'
import { socialFunctions } from './social'

/** A function of the contract that no family answers does not compile. */
const allFunctions: Family<ServerFunctions> = {
  ...appFunctions,
  ...feedFunctions,
  ...searchAlertFunctions,
  ...listingFunctions,
  ...sellingFunctions,
  ...audienceFunctions,
  ...boostFunctions,
  ...dealFunctions,
  ...payPalFunctions,
  ...chatFunctions,
  ...socialFunctions,
  ...mutualAidFunctions,
  ...groupFunctions,
  ...linkFunctions,
  ...shopFunctions,
  ...sessionFunctions,
  ...loginFunctions,
  ...accountFunctions,
}

/** Each family has been compared with its contract; from here on all functions look alike. */
interface AnyFunction {
  access: Access
  repeatable?: boolean
  args: z.ZodType[]
  run(call: Call<Access>, ...args: unknown[]): unknown
}

const functions = new Map(Object.entries(allFunctions as Record<string, AnyFunction>))

const functionCall = z.object({ name: z.string().max(200), args: z.array(z.unknown()).nullish() })

export function functionOperation(body: unknown): Operation {
  const { name, args } = checked(functionCall, body)
  const known = functions.get(name)
  if (!known) throw malformed(`unknown function ${name}`)
  // No list, an empty list and a list of one empty object all mean the same.
  const given = args?.length ? args : [{}]
  const checkedArguments = () => known.args.map((check, index) => checked(check, given[index]))
  return { ...known, name, run: (call) => known.run(call, ...checkedArguments()) }
}
