/*
 * Checks that records which refer to a project by name follow it when it is renamed. It compares
 * the hours and the number of tagged records under a name before and after, through the same
 * endpoint that the app uses to save a project.
 */
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import expenses from '../expenses/expenses.ts'
import supplies from '../shopping/supplies.ts'
import time from '../time-tracking/time.ts'
import projects from './projects.ts'

test('renaming a project keeps its hours, expenses and purchases', async () => {
  const world = createWorld([projects, time, expenses, supplies])
  const [first] = world.use(projects).all()
  const { id = 0, project_name: before = '' } = first ?? {}
  // Collects what is filed under a name. Tagged records are only counted, because renaming must
  // move them, not add or lose any.
  const getRecordsOf = async (name: string) => {
    const { budgets } = (await sendRequest(world, 'GET /api/time-entries/budgets')).body
    const tagged = [...world.use(expenses).entries.all(), ...world.use(supplies).all()]
    return {
      budgets: (budgets as { project_name: string; hours_used: number }[])
        .filter(({ project_name }) => project_name === name)
        .map(({ hours_used }) => hours_used),
      tagged: tagged.filter(({ project_tag }) => project_tag === name).length,
    }
  }
  // The two expectations below make sure there is something to move. Otherwise two empty results
  // would be equal too.
  const recordsBefore = await getRecordsOf(before)
  expect(recordsBefore.budgets).toHaveLength(1)
  expect(recordsBefore.tagged).toBeGreaterThan(0)
  const renameProject = (project_name: string) =>
    sendRequest(world, `POST /api/projects/${id}/save-json`, { project_name })
  await renameProject('Whitfield roof')
  expect(await getRecordsOf('Whitfield roof')).toEqual(recordsBefore)

  // If another project has the old name, the records with this name aren't renamed.
  world.use(projects).add({ project_name: 'Whitfield roof' })
  await renameProject(before)
  expect(await getRecordsOf('Whitfield roof')).toEqual(recordsBefore)
})
