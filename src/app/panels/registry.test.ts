/*
 * Checks the panel registry's order against PANEL_IDS.
 */
import { expect, test } from 'vitest'
import { PANEL_IDS } from '../../lib/panels.ts'
import { PANELS } from './registry.ts'

test('the registry contains the panels of all folders, sorted so that later ones are displayed on top', () => {
  const found = PANELS.map(({ id }) => id)
  // Filtering PANEL_IDS keeps its order, so an unsorted, duplicate or unknown id fails here.
  expect(found).toEqual(PANEL_IDS.filter((id) => found.includes(id)))
  expect(found).toEqual(expect.arrayContaining(['daily_tasks', 'files', 'file_preview']))
})
