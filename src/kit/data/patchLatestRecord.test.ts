import { expect, test } from 'vitest'
import { patchLatestRecord } from './patchLatestRecord.ts'

test('`patchLatestRecord` keeps the fields and list entries that other users have saved', async () => {
  const read = async () => ({
    title: 'Colleague’s',
    notes: 'Old',
    tags: ['sand', 'new'],
    version: 7,
  })
  const write = async (whole: object) => whole
  expect(
    await patchLatestRecord({ loadLatest: read, changes: { notes: 'Mine' }, save: write }),
  ).toEqual({
    ...(await read()),
    notes: 'Mine',
  })
  const withTag = ({ tags }: { tags: string[] }) => ({ tags: [...tags, 'mine'] })
  expect(
    await patchLatestRecord({ loadLatest: read, changes: withTag, save: write }),
  ).toMatchObject({
    tags: ['sand', 'new', 'mine'],
  })
})
