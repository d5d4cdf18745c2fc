/** What the server keeps for itself and never serves as records. */
export const coreTables = `
  create table secret (name text primary key, value text not null);

  create table person (
    id text primary key,
    last_seen_at timestamptz not null default now(),
    lat float8,
    lng float8,
    timezone_offset integer,
    preferred_languages jsonb,
    app_version text,
    rejected_push_count integer not null default 0
  );
  create index on person using gist (ll_to_earth(lat, lng)) where lat is not null;

  -- No foreign key: a session that outlives its anonymous person gets a refusal of its own.
  create table session (
    digest text primary key,
    person_id text not null,
    created_at timestamptz not null default now()
  );
  create index on session (person_id);

  create table push_device (
    session_digest text primary key references session on delete cascade,
    token text not null,
    platform text not null
  );
  create index on push_device using hash (token);

  create table event_connection (
    id text primary key,
    person_id text not null,
    alive_at timestamptz not null default now()
  );
  create index on event_connection (person_id);

  create table kept_answer (
    key text primary key,
    status integer not null,
    body text not null,
    created_at timestamptz not null default now()
  );

  create table asset (
    name text primary key,
    content_type text not null,
    owner_id text,
    created_at timestamptz not null default now()
  );

  create table outbox (
    id bigint generated always as identity primary key,
    kind text not null,
    receiver text not null,
    subject text not null,
    text text not null,
    created_at timestamptz not null default now()
  );

  create table report (
    id bigint generated always as identity primary key,
    kind text not null,
    person_id text,
    content jsonb not null,
    created_at timestamptz not null default now()
  );
`
