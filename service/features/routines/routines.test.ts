/*
 * Tests routines, their results and their document comparisons, mostly by sending requests to a
 * world filled with sample data. Each test builds its own world and looks up sample routines by
 * slug, so it depends on those samples being present. Delayed work is carried out by calling
 * `world.jobs.finishAll()`. Where a comparison also settles through a promise, the test polls with
 * `vi.waitFor`.
 */
import { expect, test, vi } from 'vitest'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { PEOPLE } from '../../company/company.ts'
import { makeFile } from '../../company/makeFile.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import session, { applySignInToSession } from '../app/session.ts'
import files from '../files/files.ts'
import routineComparisons from './comparisons.ts'
import { compareNumbersInDocuments, summarizeDocumentComparison } from './conformance.ts'
import routineEditor from './editor.ts'
import routineResults from './results.ts'
import routines from './routines.ts'

const createRoutineWorld = () => {
  const world = createWorld([routineEditor, routineResults, routineComparisons])
  const { routines: table, getVisibleRoutines } = world.use(routines)
  // The `!` isn't checked at run time. If a slug is missing from the samples, the test fails with
  // a TypeError where it reads the routine.
  const find = (slug: string) => table.all().find((routine) => routine.slug === slug)!
  return { world, table, getVisibleRoutines, find }
}

test('a step that a routine uses can’t be deleted separately, only together with the routine', async () => {
  const { world, table, find } = createRoutineWorld()
  const [parent, step] = [find('shingle-prices'), find('price-check')]
  const refused = await sendRequest(world, `POST /api/routines/${step.id}/delete`)
  expect(refused.body['error']).toContain('is a step of “Shingle prices”')
  await sendRequest(world, `POST /api/routines/${parent.id}/delete`)
  // Steps that were created with their parent are removed from the table, whereas the parent
  // itself is only marked as deleted.
  expect(table.find(step.id)).toBeUndefined()
})

test('deleting a routine hides it and keeps its results', async () => {
  const { world, getVisibleRoutines, find } = createRoutineWorld()
  const { id } = find('storm-watch')
  // `scope=account` is needed to count the results even if the routine belongs to someone else.
  const results = async () => {
    const answer = await sendRequest(
      world,
      `GET /api/routines/results?scope=account&routine_id=${id}`,
    )
    return (answer.body['findings'] as object[]).length
  }
  const before = await results()
  // Without this check, the comparison below would also pass with 0 results before and after.
  expect(before).toBeGreaterThan(0)
  await sendRequest(world, `POST /api/routines/${id}/delete`)
  expect(await results()).toBe(before)
  expect(getVisibleRoutines().map((routine) => routine.id)).not.toContain(id)
  expect((await sendRequest(world, `GET /api/routines/edit-form?id=${id}`)).status).toBe(404)
})

test('if the user changes the task of a routine, its steps are replaced with the steps that the user has chosen', async () => {
  const { world, table, find } = createRoutineWorld()
  const routine = find('shingle-prices')
  const task_key = 'gather'
  const step = { task_key, name: 'Gather', description: '', allowed_tools: ['web_search'] }
  const task = { new_description: 'Something else.' }
  // Keeps the first of the existing steps and adds a new one, so the result shows both that a step
  // can be kept and that the others go.
  const request = { ...task, candidate_steps: [routine.steps[0], step] }
  const { body } = await sendRequest(
    world,
    `POST /admin/subagents/${routine.id}/plan-drift`,
    request,
  )
  // The answer to the first request is passed on as part of the second one, because the plan has
  // to be applied together with the new task.
  await sendRequest(world, `POST /admin/subagents/${routine.id}/apply-drift`, { ...task, ...body })
  const keys = table.get(routine.id).steps.map((each) => each.task_key)
  expect(keys).toEqual(['alder_prices', task_key])
})

test('a routine that compares documents can be set up again after its setup has failed', async () => {
  const { world, getVisibleRoutines } = createRoutineWorld()
  const { preparations } = (await sendRequest(world, 'GET /api/routines')).body
  // Relies on the samples containing a setup that has failed.
  const failed = (preparations as { build_id: string; name: string; state: string }[]).find(
    ({ state }) => state === 'failed',
  )!
  await sendRequest(world, `POST /api/routines/conformance/build/${failed.build_id}/retry`)
  world.jobs.finishAll()
  expect(getVisibleRoutines().map(({ name }) => name)).toContain(failed.name)
})

test('a routine that compares two documents lists its findings and marks them in a copy of the document', async () => {
  const { world, find } = createRoutineWorld()
  const { id } = find('orders-against-the-price-list')
  const own = world.use(files)
  // Slate costs 99 here but 94 in the price list, so it deviates. Nails cost 18 in both, so they
  // conform. Tar is only in the price list, so it can't be verified.
  const target = own.add({ content: makeFile('order.csv', 'Slate, 99, piece\nNails, 18, piece') })
  const prices = own.add({
    content: makeFile(
      'prices.xlsx',
      'Item,Price,Unit\nSlate,94,piece\nNails,18,piece\nTar,5,piece',
    ),
  })
  const documents = [
    { file_id: target.id, role: 'target_submittal' },
    { file_id: prices.id, role: 'reference_other' },
  ]
  const { routines: table, getRuns } = world.use(routines)
  // Only `documents` is replaced. The rest of `output_config` has to stay, because its
  // `routine_type` is what makes this routine a comparison.
  table.change(id, { slug: 'own', output_config: { ...table.get(id).output_config, documents } })
  await sendRequest(world, `POST /api/routines/${id}/test-run`)
  world.jobs.finishAll()
  // Reads the newest run anew on each call, so the polling below sees its latest state.
  const last = () => getRuns(id)[0]
  await vi.waitFor(() => {
    // Finished again on each attempt, because the copy is only begun once the comparison's promise
    // has settled, after the first call has returned.
    world.jobs.finishAll()
    expect(last()?.comparison?.clouds).toBe('completed')
  })
  expect(last()).toMatchObject({ trigger: 'manual', title: '1 deviation' })
  expect(last()?.comparison?.rows.map(({ verdict }) => verdict)).toEqual([
    'does_not_conform',
    'conforms',
    'cannot_verify',
  ])
})

test('a test run of the routine that compares orders with the price list has results', async () => {
  const { world, find } = createRoutineWorld()
  const { id } = find('orders-against-the-price-list')
  await sendRequest(world, `POST /api/routines/${id}/test-run`)
  world.jobs.finishAll()
  const last = () => world.use(routines).getRuns(id)[0]
  // The rows arrive through a promise, so they may not be there yet right after the jobs have
  // finished.
  await vi.waitFor(() => expect(last()?.comparison?.rows.length).toBeGreaterThan(0))
})

test('a routine that the assistant creates belongs to the user who has asked for it', () => {
  const { world, getVisibleRoutines } = createRoutineWorld()
  // Signs in as another person before asking, so that the owner has to come from the session.
  applySignInToSession(world.use(session), { user: { id: PEOPLE[1].id } })
  askAssistant(world, 'Every Monday morning, list the quotes that expire this week')
  // Visible routines are sorted by their latest update, so the new one is expected first.
  expect(getVisibleRoutines()[0]?.owner_id).toBe(PEOPLE[1].id)
})

test('documents that have nothing in common aren’t reported as matching', () => {
  // The first document has an item with the price 94, and the second only mentions the number 9,
  // so there is no pair of values to judge.
  const rows = compareNumbersInDocuments(['Slate, 94, piece'], 'Meet at 9 on Harbor Street.')
  expect(summarizeDocumentComparison(rows).title).toBe('Nothing could be compared')
})

test('starting a routine lists its run as in progress and changes the list’s version stamp, and the finished run has a result', async () => {
  const { world, find } = createRoutineWorld()
  const status = async () => (await sendRequest(world, 'GET /api/routines/inflight-status')).body
  const before = await status()
  await sendRequest(world, `POST /api/routines/${find('storm-watch').id}/test-run`, {
    dry_run: true,
  })
  const running = await status()
  expect(running['in_flight']).toHaveLength(1)
  // The stamp counts saved routines and runs, so adding the run is enough to change it.
  expect(running['version_stamp']).not.toBe(before['version_stamp'])
  // Takes the run through both of its delayed jobs, from queued to running and on to success.
  world.jobs.finishAll()
  expect((await status())['in_flight']).toHaveLength(0)
  const { getRuns } = world.use(routines)
  expect(getRuns(find('storm-watch').id)[0]).toMatchObject({ status: 'success', is_dry_run: 1 })
})

test('the PDF of a routine run contains its report', async () => {
  const world = createWorld([routineResults])
  const run = world
    .use(routines)
    .runs.all()
    .find(({ output }) => output)!
  // Calls the world directly, because the answer is a binary PDF and not a JSON body.
  const answer = await world.answer(
    new Request(`http://local/api/routines/runs/${run.id}/report.pdf`),
  )
  const reportText = await extractFileText(await answer.blob())
  // Looks for the last line of the output, which would be missing if the report were cut off.
  expect(reportText).toContain(run.output!.trim().split('\n').at(-1))
})
