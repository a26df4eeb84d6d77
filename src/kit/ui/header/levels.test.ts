import { expect, test } from 'vitest'
import { createPanelLevelHistory } from './levels.ts'

test('after going back, a panel still knows which row was clicked there, even if it was first opened at a record', () => {
  const levels = createPanelLevelHistory('Back to jobs')
  const clickRow = (viewKey: string) =>
    levels.recordClick({ viewKey, top: 0, restoreFocus: () => {} })
  clickRow('Job 1')
  expect(levels.enterLevel('')).toBeUndefined()
  clickRow('Jobs')
  expect(levels.enterLevel('Back to jobs')).toBeUndefined()
  clickRow('Job 2')
  expect(levels.enterLevel('')?.viewKey).toBe('Jobs')
})
