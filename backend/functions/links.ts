import { z } from 'zod'
import {
  type LinkedKind,
  type LinkFunctions,
  type LinkTarget,
  type ResolvedLink,
  SHORT_LINK_KINDS,
} from '../../contract/app'
import { isChat, isMember } from '../chats/members'
import type { Context } from '../context'
import { parametersOfCode, shortPathOf, targetOfPath } from '../links/links'
import { id, text } from './checks'
import type { Family } from './family'

const RECORD_TYPES = {
  topic: 'topic',
  group_topic: 'group_topic',
  direct_topic: 'direct_topic',
  product: 'product',
  group: 'group',
  user: 'tolvane_user',
} as const
const KINDS = Object.keys(RECORD_TYPES) as LinkedKind[]

async function recordAt(context: Context, path: string, personId?: string): Promise<LinkTarget | undefined> {
  const target = await targetOfPath(context, path)
  const type = KINDS.find((kind) => target?.startsWith(`${RECORD_TYPES[kind]}/`))
  const record = target && type && (await context.records.get(RECORD_TYPES[type], target))
  if (!record || (isChat(record) && !(personId && (await isMember(context, record, personId)))))
    return undefined
  return { type, _id: record._id }
}

/** Web names and app-scheme addresses stay unresolved: the app does more with them than open a page. */
async function resolve(context: Context, link: string, personId?: string): Promise<ResolvedLink> {
  if (!/^https?:/i.test(link) || !URL.canParse(link)) return {}
  const path = new URL(link).pathname
  const code = /^\/l\/(\w+)/.exec(path)?.[1]
  return {
    ok: await recordAt(context, path, personId),
    parameters: code ? await parametersOfCode(context, code) : undefined,
  }
}

export const linkFunctions: Family<LinkFunctions> = {
  'tolvane:resolveUniversalLink': {
    access: 'open',
    args: [z.string()],
    run: (call, link) => resolve(call, link),
  },

  'tolvane:resolveUniversalLinkAuth': {
    access: 'token',
    args: [z.string()],
    run: (call, link) => resolve(call, link, call.caller.id),
  },

  'tolvane:shortenUrl': {
    access: 'token',
    args: [
      z.enum(SHORT_LINK_KINDS),
      id,
      z.object({ utm_channel: text(100).optional(), utm_campaign: text(100) }),
    ],
    async run(call, kind, recordId, { utm_channel, utm_campaign }) {
      const record = await call.records.require(RECORD_TYPES[kind], recordId)
      const url = new URL(`.${await shortPathOf(call, record.id)}`, call.settings.publicUrl)
      if (utm_channel) url.searchParams.set('utm_channel', utm_channel)
      if (utm_campaign) url.searchParams.set('utm_campaign', utm_campaign)
      return { short_url: url.href }
    },
  },
}
