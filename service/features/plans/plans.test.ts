import { expect, test } from 'vitest'
import { daysFromNow } from '../../company/dates.ts'
import { ask } from '../../world/ask.ts'
import { createWorld } from '../../world/world.ts'
import calendar from '../calendar/events.ts'
import reminders from '../reminders/reminders.ts'
import supplies from '../shopping/supplies.ts'
import plansEntries from './entries.ts'
import plans from './plans.ts'

test('what is still to come goes with its plan, and what has been stays', async () => {
  const world = createWorld([plans])
  const { events } = world.use(calendar)
  const { table } = world.use(reminders)
  const { id: plan_id } = world.use(plans).create({ name: 'Ladders', full_text: 'Count them' })
  const [past, coming] = [-3, 3].map((days) => {
    const at = daysFromNow(days)
    const event = { summary: 'Count', start: at, end: at, link_kind: 'plan', link_id: `${plan_id}` }
    const delivered_at = days < 0 ? at : null
    return {
      event: events.add(event as object).id,
      reminder: table.add({ message: 'Count', remind_at: at, delivered_at, plan_id }).id,
    }
  })
  await ask(world, `DELETE /api/plans/${plan_id}?cleanup_mode=cancel_upcoming`)
  const isThere = ({ event, reminder }: { event: number; reminder: number }) => [
    Boolean(events.find(event)),
    Boolean(table.find(reminder)),
  ]
  expect([past!, coming!].map(isThere)).toEqual([
    [true, true],
    [false, false],
  ])
})

test('the text of a plan tells of its entries as they are now', async () => {
  const world = createWorld([plansEntries])
  const { id } = world.use(plans).create({ name: 'Ladders', full_text: 'Yard:\nCount them' })
  const [, count] = world.use(plans).entriesOf(id)
  await ask(world, `PATCH /api/plans/${id}/items/${count!.id}`, {
    title: 'Buy two',
    row_version: 1,
  })
  const { body } = await ask(world, `GET /api/plans/${id}`)
  expect(body).toMatchObject({ plan: { rendered_text: 'Yard\n- Buy two' } })
})

test('a plan under another name keeps what is bought for it', async () => {
  const world = createWorld([plans])
  const { id, name, row_version } = world.use(plans).create({ name: 'Ladders', full_text: 'Two' })
  const { id: item } = world.use(supplies).add({ title: 'Rope', plan_name: name })
  await ask(world, `PATCH /api/plans/${id}`, { name: 'Long ladders', row_version })
  const { body } = await ask(world, `GET /api/plans/${id}/actions`)
  expect(body).toMatchObject({ actions: { supplies: [{ id: item }] } })
})
