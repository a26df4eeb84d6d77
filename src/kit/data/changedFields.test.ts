import { expect, test } from 'vitest'
import { getChangedFields } from './changedFields.ts'

const VAN = { name: 'Big van', note: null as string | null, seats: 3, drivers: [{ id: 1 }] }

test.each<[string, Partial<typeof VAN>, object]>([
  ['none if nothing was typed', {}, {}],
  [
    'only the field that differs from the record',
    { name: 'Red van', seats: 3 },
    { name: 'Red van' },
  ],
  ['none if values were typed back', { name: 'Big van', note: '', drivers: [{ id: 1 }] }, {}],
  ['an emptied text and a 0', { name: '', seats: 0 }, { name: '', seats: 0 }],
])('changed fields: %s', (_what, input, changed) => {
  expect(getChangedFields(input, VAN)).toEqual(changed)
})
