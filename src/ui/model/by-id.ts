/** Catalogue rows by id. A map, so that an id from outside such as "constructor" finds nothing. */
export const byId = <Row extends { readonly id: string }>(rows: readonly Row[]): ReadonlyMap<string, Row> =>
  new Map(rows.map((row) => [row.id, row]));
