import { expect, test } from 'vitest'
import { changedFields } from './changedFields.ts'

const VAN = { name: 'Big van', note: null as string | null, seats: 3, drivers: [{ id: 1 }] }

test.each<[string, Partial<typeof VAN>, object]>([
  ['nothing typed', {}, {}],
  ['one field among others', { name: 'Red van', seats: 3 }, { name: 'Red van' }],
  ['typed and taken back', { name: 'Big van', note: '', drivers: [{ id: 1 }] }, {}],
  ['emptied, and nought', { name: '', seats: 0 }, { name: '', seats: 0 }],
])('%s', (_what, typed, changed) => {
  expect(changedFields(typed, VAN)).toEqual(changed)
})
