import { expect, test } from 'vitest'
import { createLevels } from './levels.ts'

test('going back leads to the row that was opened, even if the panel started at a record', () => {
  const levels = createLevels('Back to jobs')
  const press = (subject: string) =>
    levels.recordClick({ viewKey: subject, top: 0, restoreFocus: () => {} })
  press('Job 1')
  expect(levels.enter('')).toBeUndefined()
  press('Jobs')
  expect(levels.enter('Back to jobs')).toBeUndefined()
  press('Job 2')
  expect(levels.enter('')?.viewKey).toBe('Jobs')
})
