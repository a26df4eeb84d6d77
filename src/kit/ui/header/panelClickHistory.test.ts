/*
 * Checks that the click history of a panel survives being opened at a deeper level.
 */
import { expect, test } from 'vitest'
import { createPanelClickHistory } from './panelClickHistory.ts'

test('after going back to a list, the panel remembers which row was clicked there, even if the panel was first opened on a record', () => {
  const levels = createPanelClickHistory('Back to jobs')
  const clickRow = (viewKey: string) =>
    levels.recordClick({ scrollKey: viewKey, scrollTop: 0, restoreFocus: () => {} })
  clickRow('Job 1')
  expect(levels.enterLevelAndGetLastClick('')).toBeUndefined()
  clickRow('Jobs')
  expect(levels.enterLevelAndGetLastClick('Back to jobs')).toBeUndefined()
  clickRow('Job 2')
  // "Jobs" was recorded under the empty level, so it is returned, and "Job 2" from the deeper
  // level is dropped.
  expect(levels.enterLevelAndGetLastClick('')?.scrollKey).toBe('Jobs')
})
