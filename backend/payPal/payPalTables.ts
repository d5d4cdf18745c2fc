import { sql } from '../database/sql'
import { TOUCHED } from '../records/rows'

/** What PayPal itself would keep. Ids are typeless; none of it is served as records. */
export const payPalTables = `
  create table paypal_onboarding (
    tracking_id text primary key,
    person_id text not null,
    merchant_id text unique,
    email text,
    refuses_payments boolean not null default false,
    created_at timestamptz not null default now()
  );
  create index on paypal_onboarding (person_id, created_at);

  create table paypal_order (
    id text primary key,
    key_digest text not null,
    product_id text not null,
    buyer_id text not null,
    amount float8 not null,
    currency text not null,
    method text not null,
    shipping jsonb,
    state text not null default 'created',
    created_at timestamptz not null default now()
  );
  create index on paypal_order (product_id, buyer_id);
  create index on paypal_order (buyer_id);
  create index on paypal_order (created_at) where state in ('created', 'approved');
`

/** What is known of orders at PayPal itself, where one account may be linked again or by two people. */
export const payPalProgress = `
  alter table paypal_onboarding drop constraint paypal_onboarding_merchant_id_key;
  alter table paypal_order
    add address text,
    add payee text,
    add begun text,
    add authorization_id text,
    add fee float8,
    add capture_id text,
    add due_at timestamptz,
    add tries integer not null default 0;
  create index on paypal_order (due_at) where due_at is not null;
`

export const payPalFailures = 'alter table paypal_order add failures integer not null default 0'

export const payPalWaits = `
  alter table paypal_order add awaited_at timestamptz;
  create index on paypal_order (awaited_at) where awaited_at is not null;
`

/** The digest of the session in which somebody began to link an account. */
export const payPalSessions = 'alter table paypal_onboarding add begun_in text'

export const payPalNews = 'alter table paypal_order add told text'

/** Marks the sold chats whose money is on its way back. A former release noted that in `paypal_order` alone. */
export const tellWaits = sql`
  update topic set fields = fields || jsonb_build_object('has_paypal_order', not is_awaited), ${TOUCHED}
  from (
    select _id as id, exists (
      select from paypal_order where product_id = product and buyer_id = product_buyer and awaited_at is not null
        and fields->'paypal_order_status'->>'transaction_id' in (paypal_order.id, capture_id)) as is_awaited
    from topic where fields->'sold' = 'true' and jsonb_typeof(fields->'paypal_order_status') = 'object') paid
  where _id = paid.id and (fields->'has_paypal_order' is not distinct from 'true') = is_awaited`
