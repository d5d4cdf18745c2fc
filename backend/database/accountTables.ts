/** The ways into an account. No secret stands here as it was typed or sent. */
export const accountTables = `
  create index on priv_user (lower(email));

  create table password (person_id text primary key, hash text not null);

  create table wrong_password (
    person_id text not null,
    created_at timestamptz not null default now()
  );
  create index on wrong_password (person_id);

  -- A code that has ended stays for an hour, since it counts against the limit of its number.
  create table phone_code (
    id text primary key,
    number text not null,
    digest text not null,
    tries_left integer not null,
    created_at timestamptz not null default now()
  );
  create index on phone_code (number);

  create table social_identity (
    provider text not null,
    subject text not null,
    person_id text not null,
    primary key (provider, subject)
  );
  create index on social_identity (person_id);

  create table account_link (
    digest text primary key,
    person_id text not null,
    purpose text not null,
    created_at timestamptz not null default now()
  );
  create index on account_link (person_id);
`
