import { expect, test } from 'vitest'
import { mergeSaveWithReload } from './mergeSaveWithReload.ts'

const VAN = { name: 'Van', seats: 3, plate: 'AB 1' }

test.each([
  {
    when: 'nothing was reloaded during the save',
    loadedNow: VAN,
    shown: { ...VAN, name: 'Big van' },
  },
  {
    when: 'the reload is older than the save, but has new seats from a colleague',
    loadedNow: { ...VAN, seats: 5 },
    shown: { ...VAN, name: 'Big van', seats: 5 },
  },
  {
    when: 'the reload only has the name from an earlier save',
    savedBefore: { ...VAN, name: 'Red van' },
    loadedNow: { ...VAN, name: 'Red van' },
    shown: { ...VAN, name: 'Big van' },
  },
  {
    when: 'the reload has the saved name and a later change by a colleague',
    loadedNow: { ...VAN, name: 'Big van', plate: 'CD 2' },
    shown: { ...VAN, name: 'Big van', plate: 'CD 2' },
  },
  {
    when: 'a colleague has changed the name again',
    loadedNow: { ...VAN, name: 'Old van' },
    shown: { ...VAN, name: 'Old van' },
  },
])('after saving a name, the form shows the latest record if $when', (example) => {
  const { record, replacedRecord } = mergeSaveWithReload({
    response: { ...VAN, name: 'Big van' },
    savedFieldNames: ['name'],
    savedBefore: example.savedBefore ?? VAN,
    loadedBefore: VAN,
    loadedNow: example.loadedNow,
  })
  // Like the form, use the loaded record if it isn't the one to replace.
  const isReplaced = JSON.stringify(replacedRecord) === JSON.stringify(example.loadedNow)
  expect(isReplaced ? record : example.loadedNow).toEqual(example.shown)
})

test('if a versioned form is saved without changes, it keeps changes by others that were loaded during the save', () => {
  const { record, replacedRecord } = mergeSaveWithReload({
    response: VAN,
    savedFieldNames: [],
    savedBefore: VAN,
    loadedBefore: VAN,
    loadedNow: { ...VAN, seats: 5 },
  })
  // The response is now the form's loaded record, so it has to be the one that is replaced.
  expect(replacedRecord).toEqual(VAN)
  expect(record).toEqual({ ...VAN, seats: 5 })
})
