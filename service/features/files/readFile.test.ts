import { expect, test } from 'vitest'
import { makeFile } from '../../company/makeFile.ts'
import { createWorld } from '../../world/world.ts'
import files from './files.ts'
import { readFile } from './readFile.ts'

test('a table with a title above it is read with all its columns', async () => {
  const text = 'Winter prices\nItem;Price;Unit\nSlate;94,50;piece'
  const file = createWorld([])
    .use(files)
    .add({ content: makeFile('prices.csv', text) })
  const answer = await readFile(file, '').read?.()
  expect(answer?.text).toContain('| Slate | 94,50 | piece |')
})
