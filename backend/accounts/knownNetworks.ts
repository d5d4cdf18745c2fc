import type { Queries } from '../database/database'
import { sql } from '../database/sql'
import { digestOf } from '../secrets'

// What strangers try for an account must not lock its owner out. So the tries and codes of each network from which
// somebody has logged in to it are counted apart, and those of all others together.

export const KNOWN_NETWORK_MEMORY = '90 days'

export const knownNetworkTable = `
  create table known_network (lane text primary key, created_at timestamptz not null default now());
  alter table phone_code add column lane text not null default '';
  alter table wrong_password add column lane text not null default ''`

/** The lane shared by all networks from which nobody has logged in to the account. */
const OTHERS = ''

const laneOf = (subject: string, network: string) => digestOf(`${subject} ${network}`)

/**
 * Finds the lane in which tries and codes from this network are counted. `subject` is a phone number or, for a
 * password, the id of its person.
 */
export async function findLane({ query }: Queries, subject: string, network: string) {
  const lane = laneOf(subject, network)
  return (await query(sql`select from known_network where lane = ${lane}`)).length > 0 ? lane : OTHERS
}

export async function noteLogin({ query }: Queries, subject: string, network: string) {
  await query(sql`
    insert into known_network values (${laneOf(subject, network)})
    on conflict (lane) do update set created_at = now() where known_network.created_at < now() - interval '1 day'`)
}
