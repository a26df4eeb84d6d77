/*
 * Checks which click the history returns as a panel moves between levels.
 */
import { expect, test } from 'vitest'
import { createPanelLevelClickHistory } from './levels.ts'

test('after going back to a list, the panel remembers which row was clicked there, even if the panel was first opened on a record', () => {
  const levels = createPanelLevelClickHistory('Back to jobs')
  const clickRow = (viewKey: string) =>
    levels.recordClick({ scrollKey: viewKey, top: 0, restoreFocus: () => {} })
  clickRow('Job 1')
  expect(levels.enterLevel('')).toBeUndefined()
  clickRow('Jobs')
  // Going back had cleared "Job 1". Otherwise, it would be returned here, and "Jobs" forgotten.
  expect(levels.enterLevel('Back to jobs')).toBeUndefined()
  clickRow('Job 2')
  expect(levels.enterLevel('')?.scrollKey).toBe('Jobs')
})
