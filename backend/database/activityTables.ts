/** What people follow and look at. Ids are typeless; none of it is served as records. */
export const activityTables = `
  create table follow (
    follower_id text not null,
    followed_id text not null,
    created_at timestamptz not null default now(),
    primary key (follower_id, followed_id)
  );
  create index on follow (followed_id);

  create table product_view (
    person_id text not null,
    product_id text not null,
    viewed_at timestamptz(3) not null,
    primary key (person_id, product_id, viewed_at)
  );
  create index on product_view (product_id);

  create table product_view_day (
    product_id text not null,
    day date not null,
    glance_count integer not null default 0,
    detail_count integer not null default 0,
    primary key (product_id, day)
  );
`
