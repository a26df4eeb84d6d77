/*
 * Tests reminders together with the features that create them: yearly dates, shopping items, goals
 * and calendar events. The tests mostly act through requests, as a client would, and reach into
 * the stores where a state is easier to set up directly. They then read the reminder list to see
 * that reminders follow their source when it changes, is turned off or is deleted. Expected days
 * are computed from today, so the tests don't depend on the date they run.
 */
import { expect, test } from 'vitest'
import { formatLocalIsoDate } from '../../../src/lib/time.ts'
import { addDaysToIsoDate } from '../../../src/lib/timeZones.ts'
import { dateFromNow, dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld, type World } from '../../world/world.ts'
import calendar from '../calendar/calendar.ts'
import goalActions from '../goals/actions.ts'
import plans from '../plans/plans.ts'
import peopleAndDates from '../settings/peopleAndDates.ts'
import supplies from '../shopping/supplies.ts'
import reminders from './reminders.ts'

/**
 * Each test creates its own world, so that reminders added or deleted in one can't affect the
 * counts in another.
 */
const createReminderWorld = () => createWorld([reminders, goalActions, peopleAndDates, supplies])
interface Listed {
  message: string
  next_remind_at: string
}

/** Returns the next day of each reminder whose text contains `words`. */
async function getReminderDays(world: World, words: string) {
  // Days are compared in local time, because a timestamp in UTC can fall on the neighboring day.
  // An empty result means that no listed reminder has the words in its message.
  const { reminders: all } = (await sendRequest(world, 'GET /api/reminders/list')).body as {
    reminders: Listed[]
  }
  return all
    .filter(({ message }) => message.includes(words))
    .map(({ next_remind_at }) => formatLocalIsoDate(new Date(next_remind_at)))
}

test('the reminder for a yearly date is due a month before it, and is updated and deleted with the date', async () => {
  const here = createReminderWorld()
  // A month before 31 March would be 31 February, which doesn't exist, so the expected day is the
  // 28th. The patterns below leave the year open, since it depends on when the test runs.
  const day = { kind: 'date', date_type: 'renewal', label: 'Licence', the_date: '2021-03-31' }
  await sendRequest(here, 'POST /api/my-facts', day)
  const { people } = (await sendRequest(here, 'GET /api/my-facts')).body as {
    people: { dates: { id: number; label: string; revision: number }[] }[]
  }
  // The label picks out the new date among those of all people. The id and revision are read
  // before the reminder is requested.
  const { id, revision } = people
    .flatMap(({ dates }) => dates)
    .find((it) => it.label === 'Licence')!
  const { next_at } = (await sendRequest(here, `POST /api/my-facts/date/${id}/remind`)).body
  expect(formatLocalIsoDate(new Date(String(next_at)))).toMatch(/-02-28$/)
  // The revision was read before the remind request, so the change sends the next number.
  const change = { ...day, the_date: '2021-07-15', revision: revision + 1 }
  await sendRequest(here, `PATCH /api/my-facts/date/${id}`, change)
  // Comparing with a list of exactly one day also shows that the old reminder was moved and not
  // left beside a new one.
  expect(await getReminderDays(here, 'Licence')).toEqual([expect.stringMatching(/-06-15$/)])
  await sendRequest(here, `DELETE /api/my-facts/date/${id}`)
  expect(await getReminderDays(here, 'Licence')).toEqual([])
})

test('a recurring item on the shopping list creates a reminder that is due after its interval', async () => {
  const here = createReminderWorld()
  const item = { title: 'Sealant', is_recurring: true, reorder_interval_days: 10 }
  const { id } = (await sendRequest(here, 'POST /api/supplies', item)).body['item'] as {
    id: number
  }
  expect(await getReminderDays(here, 'Sealant')).toEqual([dateFromNow(10)])
  // Only the recurring flag changes here; the item itself stays on the list.
  await sendRequest(here, `PATCH /api/supplies/${id}`, { is_recurring: false })
  expect(await getReminderDays(here, 'Sealant')).toEqual([])
})

test('deleting the reminder for a purchase or a yearly date also turns it off in the item or date, so that it isn’t created again', async () => {
  const here = createReminderWorld()
  const { table } = here.use(reminders)
  const item = { title: 'Sealant', is_recurring: true, reorder_interval_days: 10 }
  const { id } = (await sendRequest(here, 'POST /api/supplies', item)).body['item'] as {
    id: number
  }
  const { people } = (await sendRequest(here, 'GET /api/my-facts')).body as {
    people: { dates: { id: number }[] }[]
  }
  const [day] = people.flatMap(({ dates }) => dates)
  await sendRequest(here, `POST /api/my-facts/date/${day?.id}/remind`)
  // The world has other reminders too, so only those marked as requested are deleted. These must
  // include the ones for the item and the date.
  for (const { id: reminder, requestedReminder } of table.all())
    if (requestedReminder) await sendRequest(here, `DELETE /api/reminders/${reminder}`)
  // Changing an unrelated field shows that a later update of the item doesn't bring the reminder
  // back, and the response gives the item's current state.
  const changed = await sendRequest(here, `PATCH /api/supplies/${id}`, { status: 'ordered' })
  expect(changed.body['item']).toMatchObject({ is_recurring: false })
  expect(await getReminderDays(here, 'Sealant')).toEqual([])
  const { body } = await sendRequest(here, 'GET /api/my-facts')
  // Searching the whole response as text covers each date of each person, wherever the flag is
  // nested.
  expect(JSON.stringify(body)).not.toContain('"active":true')
})

test('rescheduling a delivered reminder makes it due again', async () => {
  const here = createReminderWorld()
  const { table, getCurrentReminders, reschedule } = here.use(reminders)
  // The reminder is added straight to the table, since this lets it start out as already
  // delivered.
  const { id } = table.add({ message: 'Call Joan', delivered_at: new Date().toISOString() })
  reschedule(id, '2099-01-04T09:00:00.000Z')
  expect(getCurrentReminders().find((it) => it.id === id)).toMatchObject({ delivered_at: null })
})

test('deleting a shopping list or a plan removes the reminders for its recurring items', async () => {
  const here = createReminderWorld()
  const item = { title: 'Sealant', is_recurring: true, reorder_interval_days: 10 }
  // One item belongs to the list by its category name and the other to the plan by its plan name.
  // The count therefore goes from 2 to 1 to 0, which shows that each deletion removes only its own
  // reminder.
  const list = (await sendRequest(here, 'POST /api/supplies/categories', { name: 'Shed' })).body
  const { id } = list['category'] as { id: number }
  const plan = here.use(plans).createPlan({ name: 'Ladders' })
  await sendRequest(here, 'POST /api/supplies', { ...item, category: 'Shed' })
  await sendRequest(here, 'POST /api/supplies', { ...item, plan_name: plan.name })
  expect(await getReminderDays(here, 'Sealant')).toHaveLength(2)
  await sendRequest(here, `DELETE /api/supplies/categories/${id}?items=delete`)
  expect(await getReminderDays(here, 'Sealant')).toHaveLength(1)
  await sendRequest(here, `DELETE /api/plans/${plan.id}?cleanup_mode=cancel_upcoming_and_unbought`)
  expect(await getReminderDays(here, 'Sealant')).toEqual([])
})

test('scheduling a goal check creates a reminder for it, and skipping the check postpones the reminder by one interval', async () => {
  const here = createReminderWorld()
  // Returns the goal as it is after the action. Its revision goes into the next action through
  // `of`, so the calls must run in order, each with the latest result.
  const act = async (action: string, data: object) => {
    const { goal } = (await sendRequest(here, 'POST /api/goals/actions', { action, data })).body
    return goal as { id: number; revision: number }
  }
  const of = ({ id: goal_id, revision }: { id: number; revision: number }) => ({
    goal_id,
    revision,
  })
  const first = dateFromNow(3)
  const goal = await act('create', { title: 'Ten care plans' })
  // A time without a zone is read as local, so 09:00 stays on the day `first` when the reminder's
  // day is formatted in local time. That day is 3 days from now, and skipping adds the interval of
  // 7, which makes it 10.
  const check = {
    next_check_at: new Date(`${first}T09:00`).toISOString(),
    every_days: 7,
    bell: true,
  }
  const planned = await act('checkin', { ...of(goal), ...check })
  expect(await getReminderDays(here, 'Ten care plans')).toEqual([first])
  const skipped = await act('skip', of(planned))
  expect(await getReminderDays(here, 'Ten care plans')).toEqual([addDaysToIsoDate(first, 7)])
  await act('delete', of(skipped))
  expect(await getReminderDays(here, 'Ten care plans')).toEqual([])
})

test('reminders by email count as delivered once they are due, and reminders for deleted events aren’t listed', async () => {
  const here = createReminderWorld()
  const { table } = here.use(reminders)
  const { events } = here.use(calendar)
  // Emptying the table first lets the test compare the complete list, including its order.
  for (const { id } of table.all()) table.remove(id)
  const event = events.add({
    summary: 'Roof walk',
    start: dateTimeFromNow(2),
    end: dateTimeFromNow(2),
  })
  // Boots has no time of its own, only the event it belongs to. Papers and Ladder were both due
  // five minutes ago and differ only in the delivery type, so that alone explains why just Papers
  // counts as delivered.
  table.add({ message: 'Boots', event_id: event.id })
  table.add({ message: 'Papers', remind_at: getIsoTimeMinutesAgo(5), delivery_type: 'email' })
  table.add({ message: 'Ladder', remind_at: getIsoTimeMinutesAgo(5) })
  const list = async () => {
    const { body } = await sendRequest(here, 'GET /api/reminders/list')
    const found = body['reminders'] as { message: string; delivered_at: string | null }[]
    return found.map(({ message, delivered_at }) => [message, Boolean(delivered_at)])
  }
  // The overdue but undelivered reminder comes first, then the one for the event in two days, then
  // the delivered one.
  const [ladder, boots, papers] = [
    ['Ladder', false],
    ['Boots', false],
    ['Papers', true],
  ]
  expect(await list()).toEqual([ladder, boots, papers])
  events.remove(event.id)
  expect(await list()).toEqual([ladder, papers])
})

test('upcoming reminders are listed first, and delivered ones last', async () => {
  const here = createReminderWorld()
  // The later reminder is created first, so the order of creation can't produce the expected
  // result by accident.
  for (const [message, date] of [
    ['Later', dateFromNow(3)],
    ['Sooner', dateFromNow(1)],
  ])
    await sendRequest(here, 'POST /api/reminders', { message, remind_at: `${date}T09:00` })
  const { reminders: all } = (await sendRequest(here, 'GET /api/reminders/list')).body as {
    reminders: Listed[]
  }
  // Three of these come with the world. They are mixed with the two new ones to check the order
  // across upcoming and delivered reminders.
  const expectedOrder = [
    'Sooner',
    'Order the chimney flashing',
    'Later',
    'Check the ladders',
    'Thank Priya',
  ]
  // Only relative places matter, so other reminders may stand in between.
  const places = expectedOrder.map((words) =>
    all.findIndex(({ message }) => message.startsWith(words)),
  )
  expect(places).toEqual(places.toSorted((one, other) => one - other))
  // A missing first reminder would give -1, and places such as -1, 0, 2 are still in ascending
  // order, so the comparison above wouldn't notice it.
  expect(places).not.toContain(-1)
})

test('skipping the next reminder of a paused series fails, because there is none', async () => {
  const here = createReminderWorld()
  const { reminders: all } = (await sendRequest(here, 'GET /api/reminders/list')).body as {
    reminders: { id: number; next_instance_id: number | null }[]
  }
  // The id of the next instance is read before the pause, so the deletion refers to one that was
  // valid until then. The test needs a series with a next instance in the world.
  const series = all.find((it) => it.next_instance_id !== null)!
  await sendRequest(here, `PATCH /api/reminders/${series.id}/pause`)
  const { status } = await sendRequest(here, `DELETE /api/reminders/${series.next_instance_id}`)
  expect(status).toBe(409)
})
