import { expect, test } from 'vitest'
import { readText } from '../../company/readText.ts'
import { ask } from '../../world/ask.ts'
import { createWorld } from '../../world/world.ts'
import routineResults from './results.ts'
import routines from './routines.ts'

const withRoutines = () => {
  const world = createWorld([routines])
  const { routines: table } = world.use(routines)
  const find = (slug: string) => table.all().find((routine) => routine.slug === slug)!
  return { world, table, find }
}

test('a step that is in use stays, and goes with its routine', async () => {
  const { world, table, find } = withRoutines()
  const [parent, step] = [find('shingle-prices'), find('price-check')]
  const refused = await ask(world, `POST /api/routines/${step.id}/delete`)
  expect(refused.body['error']).toContain('is a step of “Shingle prices”')
  await ask(world, `POST /api/routines/${parent.id}/delete`)
  expect(table.find(step.id)).toBeUndefined()
})

test('a run is told by another stamp at each turn, and leaves a result', async () => {
  const { world, find } = withRoutines()
  const status = async () => (await ask(world, 'GET /api/routines/inflight-status')).body
  const before = await status()
  await ask(world, `POST /api/routines/${find('storm-watch').id}/test-run`, { dry_run: true })
  const running = await status()
  expect(running['in_flight']).toHaveLength(1)
  expect(running['version_stamp']).not.toBe(before['version_stamp'])
  world.jobs.finishAll()
  expect((await status())['in_flight']).toHaveLength(0)
  const { runsOf } = world.use(routines)
  expect(runsOf(find('storm-watch').id)[0]).toMatchObject({ status: 'success', is_dry_run: 1 })
})

test('the PDF of a run holds its report', async () => {
  const world = createWorld([routineResults])
  const run = world
    .use(routines)
    .runs.all()
    .find(({ output }) => output)!
  const answer = await world.answer(
    new Request(`http://local/api/routines/runs/${run.id}/report.pdf`),
  )
  const said = await readText(await answer.blob())
  expect(said).toContain(run.output!.trim().split('\n').at(-1))
})
