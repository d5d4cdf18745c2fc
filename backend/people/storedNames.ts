const NAMES = [
  ['tolvane_user', 'display_full_name'],
  ['tolvane_user', 'display_first_name'],
  ['tolvane_user', 'shop_name'],
  ['group', 'name'],
]

const BLANKS = String.raw`[\s\u115f\u1160\u2028\u2029\u3164\uffa0]+`
const LEFT_OUT = String.raw`[\u0001-\u001f\u007f-\u009f\u00ad\u061c\u180e\u200b\u200e\u200f\u202a-\u202e\u2060-\u206f\ufeff\ufff9-\ufffb]|[✓✔✅☑🗸]\ufe0f?`

/** Takes out of older names what `plainName` leaves out of new ones. */
export const plainNames = NAMES.map(([table, field]) => {
  const name = `fields->>'${field}'`
  const plain = `btrim(regexp_replace(regexp_replace(${name}, '${BLANKS}', ' ', 'g'), '${LEFT_OUT}', '', 'g'))`
  return `update "${table}" set fields = jsonb_set(fields, '{${field}}', to_jsonb(${plain})) where ${name} <> ${plain};`
}).join('\n')
