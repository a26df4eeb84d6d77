import { expect, test } from 'vitest'
import { PANEL_IDS } from '../../lib/panels.ts'
import { PANELS } from './registry.ts'

test('panels are found in all folders and sorted so that later ones are on top', () => {
  const found = PANELS.map(({ id }) => id)
  expect(found).toEqual(PANEL_IDS.filter((id) => found.includes(id)))
  expect(found).toEqual(expect.arrayContaining(['daily_tasks', 'files', 'file_preview']))
})
