import { addColumns } from './recordTables'

/** What the feeds read beside the records, and the indexes that let a page start where the last one ended. */
export const feedTables = `
  create table group_product (
    group_id text not null,
    product_id text not null,
    added_at timestamptz(3) not null default now(),
    primary key (group_id, product_id)
  );
  create index on group_product (product_id);

  create table search_made (
    person_id text not null,
    phrase text not null,
    day date not null default current_date,
    lat float8 not null,
    lng float8 not null,
    created_at timestamptz(3) not null,
    primary key (person_id, phrase, day)
  );
  create index on search_made (lat, lng);

  -- Kept by the database, so that no road to a sale can forget it.
  alter table product add column sold_at timestamptz(3);
  create function stamp_sale() returns trigger language plpgsql as $$ begin
    new.sold_at := case when (new.fields->>'product_status')::integer & 2 <> 0
      then coalesce(new.sold_at, new._updated_at) end;
    return new;
  end $$;
  create trigger stamp_sale before insert or update of fields on product
    for each row execute function stamp_sale();
  update product set sold_at = _updated_at where product_status & 2 <> 0;

  create function listing_words(fields jsonb) returns tsvector language sql immutable cost 1000 as $$
    select to_tsvector('simple', regexp_replace(
      coalesce(fields->>'name', '') || ' ' || coalesce(fields->>'description', ''), '[[:punct:]]', ' ', 'g'))
  $$;
  create index on product using gin (listing_words(fields));

  drop index product__created_at_idx;
  create index on product (_created_at, _id);
  create index on product (price, _created_at, _id);
  create index on product ((-price), _created_at, _id);
  create index on product (display_geo_lat, display_geo_lng);
  create index on product ((fields->'grg_addr_components'->>'countryCode'));
  create index on priv_user (_id) where active_state <> 'active';

  ${addColumns('product_promotion', { type: 'integer' })}
  -- As ISO text, which sorts like the time: reading it as one depends on settings, so no column may.
  alter table product_promotion
    add column ends_at text collate "C" generated always as (fields->'expiry_date'->>'$date') stored;
  create index on product_promotion (ends_at);
`

/** Tells, without a visit to the table, which listings lie in a box and where. */
export const ringIndex = `
  create index on product using gist (point(display_geo_lng, display_geo_lat))
    include (display_geo_lat, display_geo_lng, _created_at, _id)`
