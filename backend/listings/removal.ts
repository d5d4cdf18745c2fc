import type { Call } from '../api/call'
import { json, sql } from '../database/sql'

export const removalTable = `
  create table removal_reason (
    person_id text not null,
    product_id text not null,
    reason text not null,
    remark jsonb not null,
    created_at timestamptz not null default now()
  );
  create index on removal_reason (person_id);
`

/** Stores why the owner took a listing down, or was about to. No function reads it. */
export async function keepRemovalReason(
  { query, caller }: Call,
  { product_typeless_id, reason, remark }: { product_typeless_id: string; reason: string; remark: object },
) {
  await query(
    sql`insert into removal_reason values (${caller.id}, ${product_typeless_id}, ${reason}, ${json(remark)})`,
  )
}
