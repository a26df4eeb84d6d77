/*
 * Checks how plans work together with the calendar, reminders, files and the shopping list. Each
 * test creates its own world, so no data passes from one to the next. The tests act through
 * requests, the assistant or the store, and then check what is stored or what a later request
 * returns.
 */
import { expect, test } from 'vitest'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import calendar from '../calendar/calendar.ts'
import files from '../files/files.ts'
import reminders from '../reminders/reminders.ts'
import supplies from '../shopping/supplies.ts'
import plansEntries from './entries.ts'
import plans from './plans.ts'

test('deleting a plan removes its future events and reminders, and keeps past ones', async () => {
  const world = createWorld([plans])
  const { events } = world.use(calendar)
  const { table } = world.use(reminders)
  const { id: plan_id } = world.use(plans).createPlan({ name: 'Ladders', full_text: 'Count them' })
  // The dates are relative to now, so the test doesn’t depend on the day it runs. The same steps
  // create one pair in the past and one in the future.
  const [past, coming] = [-3, 3].map((days) => {
    const at = dateTimeFromNow(days)
    // The event holds the plan’s id as a string, while the reminder below holds it as a number.
    // Deleting the plan has to find both.
    const event = { summary: 'Count', start: at, end: at, link_kind: 'plan', link_id: `${plan_id}` }
    const delivered_at = days < 0 ? at : null
    return {
      event: events.add(event as object).id,
      reminder: table.add({ message: 'Count', remind_at: at, delivered_at, plan_id }).id,
    }
  })
  await sendRequest(world, `DELETE /api/plans/${plan_id}?cleanup_mode=cancel_upcoming`)
  const isThere = ({ event, reminder }: { event: number; reminder: number }) => [
    Boolean(events.find(event)),
    Boolean(table.find(reminder)),
  ]
  expect([past!, coming!].map(isThere)).toEqual([
    [true, true],
    [false, false],
  ])
})

test('deleting a plan removes only those of its supplies that haven’t been ordered yet', async () => {
  const world = createWorld([plans])
  const { id, name: plan_name } = world.use(plans).createPlan({ name: 'Ladders', full_text: 'Two' })
  const table = world.use(supplies)
  // The order matters: the first two statuses are the ones expected to be gone, and `slice(2)`
  // below takes the rest as those that stay.
  const statuses = ['needed', 'approved', 'ordered', 'received', 'cancelled'] as const
  const items = statuses.map((status) => table.add({ title: status, plan_name, status }).id)
  await sendRequest(world, `DELETE /api/plans/${id}?cleanup_mode=cancel_upcoming_and_unbought`)
  expect(items.map((item) => table.find(item)?.status)).toEqual([
    ...[undefined, undefined],
    ...statuses.slice(2),
  ])
})

test('a PDF of a single plan entry contains that entry', async () => {
  const world = createWorld([plans])
  // A line that ends with a colon starts a section, and the lines after it belong to that section.
  world.use(plans).createPlan({ name: 'Ladders', full_text: 'Yard:\nCount them\nRoof:\nTie them' })
  const getPdfText = async (title: string) => {
    const text = `Generate a print-friendly PDF containing the full saved ${title}. Produce it now.`
    // The assistant’s answer contains a link to the file, and the number in it is the file’s id.
    const [, file] = /files\/(\d+)/.exec(askAssistant(world, text)) ?? []
    return extractFileText(world.use(files).get(file).content)
  }
  expect(await getPdfText('content for "Yard" on the saved plan "Ladders"')).toBe(
    'Ladders\nYard\n- Count them',
  )
  // The second request shows that “Tie them” is missing above because of the chosen section, and
  // not because PDFs leave it out in general.
  expect(await getPdfText('plan "Ladders"')).toContain('Tie them')
})

test('a measured value that is added to a plan can contain a decimal comma', () => {
  const world = createWorld([plans])
  const { createPlan, getEntries, addReading } = world.use(plans)
  const { id } = createPlan({ name: 'Ladders', full_text: 'Hours' })
  addReading(id, getEntries(id)[0]!.uuid, { value: '2,5', unit: 'hours' })
  // The measured value is added as a new entry at the end of the plan, with a point instead of the
  // comma.
  expect(getEntries(id).at(-1)).toMatchObject({ fields: { log: { value: '2.5' } } })
})

test('after an entry of a plan was changed, the plan’s text contains the change', async () => {
  const world = createWorld([plansEntries])
  const { id } = world.use(plans).createPlan({ name: 'Ladders', full_text: 'Yard:\nCount them' })
  // The first entry is the section “Yard”, so the second one is “Count them”.
  const [, count] = world.use(plans).getEntries(id)
  await sendRequest(world, `PATCH /api/plans/${id}/items/${count!.id}`, {
    title: 'Buy two',
    row_version: 1,
  })
  // The text is read with a new request, to make sure that it is built from the changed entry and
  // not from the text the plan was created with.
  const { body } = await sendRequest(world, `GET /api/plans/${id}`)
  expect(body).toMatchObject({ plan: { rendered_text: 'Yard\n- Buy two' } })
})

test('renaming a plan keeps its items on the shopping list', async () => {
  const world = createWorld([plans])
  const { id, name, row_version } = world
    .use(plans)
    .createPlan({ name: 'Ladders', full_text: 'Two' })
  // A supply refers to its plan by name, not by id, so the new name has to reach the supply as
  // well, or the plan would lose it.
  const { id: item } = world.use(supplies).add({ title: 'Rope', plan_name: name })
  await sendRequest(world, `PATCH /api/plans/${id}`, { name: 'Long ladders', row_version })
  const { body } = await sendRequest(world, `GET /api/plans/${id}/actions`)
  expect(body).toMatchObject({ actions: { supplies: [{ id: item }] } })
})
