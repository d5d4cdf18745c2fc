/** The radius of the globe on which `nearest` measures. That of `geometry.ts` is slightly smaller. */
export const CHORD_GLOBE_METRES = 6_378_168

/**
 * Makes points in space of places. Their distance is the straight line through the globe, an order that an index can
 * hold. The body of the function stands without quotes, as in `boundWords`, and so keeps its meaning while a dump is
 * restored or a table analysed, when the search path is empty.
 */
export const globePoints = `
  create function globe_point(lat float8, lng float8) returns cube language sql immutable strict parallel safe
    return cube(cube(cube(
      ${CHORD_GLOBE_METRES} * cos(radians(lat)) * cos(radians(lng))),
      ${CHORD_GLOBE_METRES} * cos(radians(lat)) * sin(radians(lng))),
      ${CHORD_GLOBE_METRES} * sin(radians(lat)));
  create index on product using gist (globe_point(display_geo_lat, display_geo_lng));
  drop index product_ll_to_earth_idx;

  do $$ begin
    if exists (select from pg_extension where extname = 'earthdistance') then drop extension earthdistance;
    else drop function ll_to_earth(float8, float8);
    end if;
  exception when insufficient_privilege or dependent_objects_still_exist then
    raise notice 'The extension earthdistance is no longer needed.';
  end $$;
`

/**
 * Only a superuser may create the extension that the first migrations ask for. They index empty tables by it, and
 * `globePoints` takes its place, so a new database does with a function of that name.
 */
export const withoutEarthdistance = (statements: string) =>
  statements.replace(
    'create extension if not exists earthdistance;',
    () => `do $$ begin
      if to_regproc('ll_to_earth') is null then
        create function ll_to_earth(float8, float8) returns cube language sql immutable return null::cube;
      end if;
    end $$;`,
  )
