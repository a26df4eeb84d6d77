/*
 * Checks that a lone title cell in the first line doesn't cut off the columns of the wider rows
 * below it, using a price with a decimal comma.
 */
import { expect, test } from 'vitest'
import { makeFile } from '../../company/makeFile.ts'
import { createWorld } from '../../world/world.ts'
import files from './files.ts'
import { answerFromFile } from './answerFromFile.ts'

test('a table with a title above it is read with all its columns', async () => {
  const text = 'Winter prices\nItem;Price;Unit\nSlate;94,50;piece'
  const file = createWorld([])
    .use(files)
    .add({ content: makeFile('prices.csv', text) })
  const answer = await answerFromFile(file, '').read?.()
  expect(answer?.text).toContain('| Slate | 94,50 | piece |')
})
