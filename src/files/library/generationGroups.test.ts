import { expect, test } from 'vitest'
import { readFileRecord } from '../fileRecord.ts'
import { sortFilesByGenerationGroup } from './generationGroups.ts'

test('files that were generated together are listed at the position of the first one', () => {
  const files = ['a1', 'b1', 'x', 'a2', 'y', 'b2'].map((name, index) => {
    const generation_group_key = /\d/.test(name) ? name[0] : null
    return readFileRecord({ id: index + 1, name, generation_group_key })!
  })
  expect(sortFilesByGenerationGroup(files).map(({ name }) => name)).toEqual([
    'a1',
    'a2',
    'b1',
    'b2',
    'x',
    'y',
  ])
})
