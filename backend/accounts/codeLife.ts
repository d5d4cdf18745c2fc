import { sql } from '../database/sql'

export const CODE_LIFE = '10 minutes'

/** A condition on the table `phone_code`. */
export const CODE_WORKS = sql`tries_left > 0 and created_at > now() - ${CODE_LIFE}::text::interval`
