/*
 * Sends whole sentences to the assistant and checks what they leave behind: the records in a
 * world's stores, or the text of the last answer. Every test goes through `talk`, which creates a
 * world of its own for each call, so a test that needs two turns to build on each other must pass
 * them in one call. Follow-ups such as “yes” or “stop it” only make sense after the messages
 * before them.
 */
import { expect, test } from 'vitest'
import calendar from '../features/calendar/calendar.ts'
import conversations from '../features/chat/conversations.ts'
import dailyTasks from '../features/daily-tasks/tasks.ts'
import emailTriage from '../features/email/reviews.ts'
import goals from '../features/goals/goals.ts'
import reminders from '../features/reminders/reminders.ts'
import routines from '../features/routines/routines.ts'
import time from '../features/time-tracking/time.ts'
import { createWorld } from '../world/world.ts'
import { createAssistantAnswer } from './assistant.ts'

/** Sends messages in one conversation about the user's day. Returns the last answer. */
function talk(...messages: string[]) {
  const world = createWorld([emailTriage])
  const rest = { threadId: 1, navigationToken: '', quickAction: '', files: [], missingFiles: [] }
  const { addMessage } = world.use(conversations)
  let answer = ''
  for (const text of messages) {
    // The reply is stored in conversation 1 before the next message is handled, so a follow-up
    // comes after the answer it refers to. The user's own messages aren't added here.
    answer = createAssistantAnswer({ world, text, ...rest }).text
    addMessage(1, { role: 'assistant', message: answer })
  }
  return { world, answer }
}

test('reminders can be created for a certain time, once or repeatedly', () => {
  const { world } = talk(
    'Remind me to send invoices every Friday at 4 p.m.',
    'Remind me in two hours to call Joan Milton',
  )
  // Reversing puts the newest row first, so `once` belongs to the second message and `series` to
  // the first.
  const [once, series] = world.use(reminders).table.all().toReversed()
  expect(series).toMatchObject({
    message: 'send invoices',
    resource_kind: 'series',
    schedule: { frequency: 'weeks', weekdays: [5], start: expect.stringMatching(/T16:00$/) },
  })
  expect(once).toMatchObject({ message: 'call Joan Milton', resource_kind: 'reminder' })
  // Two hours are 120 minutes. The bound of 118 leaves some room for the time that the test takes
  // and for rounding.
  expect(Date.parse(once!.remind_at) - Date.now()).toBeGreaterThan(118 * 60_000)
})

// “Every first Monday” is a position within the month, but “every second Monday” is an interval of
// two weeks. In “tomorrow to confirm the visit on Friday at ten”, only “tomorrow” sets the time.
// The later one stays in the message.
test.each([
  [
    'every first Monday to pay the rent',
    'pay the rent',
    { month_mode: 'nth', ordinal: 1, weekday: 1 },
  ],
  [
    'on the 15th of every month to pay the rent',
    'pay the rent',
    { month_mode: 'day', month_day: 15 },
  ],
  ['every second Monday to pay the rent', 'pay the rent', { frequency: 'weeks', interval: 2 }],
  [
    'tomorrow to confirm the visit on Friday at ten',
    'confirm the visit on Friday at ten',
    { frequency: 'once' },
  ],
  ['tomorrow 8am to call Dana', 'call Dana', { frequency: 'once' }],
])('“Remind me %s” creates the reminder “%s” for the right time', (words, message, schedule) => {
  const { world } = talk(`Remind me ${words}`)
  expect(world.use(reminders).table.all().at(-1)).toMatchObject({ message, schedule })
})

test.each([
  ['Every week', { status: 'active', trigger_config: { frequency: 'weekly' } }],
  ['Every other Monday', { status: 'active', trigger_config: { frequency: 'biweekly' } }],
  ['Every month', { status: 'active', trigger_config: { frequency: 'monthly', month_day: 1 } }],
  // Routines don't support this schedule.
  ['Every first Monday', { status: 'draft', trigger_type: 'manual' }],
])(
  'the routine “%s, list the open quotes” doesn’t run more often than requested',
  (when, routine) => {
    // A schedule that can't be represented must end as a manual draft. Rounding “every first
    // Monday” to every Monday would run it about four times as often.
    const { routines: table } = talk(`${when}, list the open quotes`).world.use(routines)
    expect(table.all().at(-1)).toMatchObject(routine)
  },
)

test('“Put this on my list” adds the items of the previous answer as tasks', () => {
  const { world } = talk('What did we agree on in the last meeting?', 'Put this on my list')
  const titles = world
    .use(dailyTasks)
    .all()
    .map(({ title }) => title)
  expect(titles).toContainEqual(expect.stringContaining('Clear the outlet'))
  // A task called “this” would mean that the pronoun was taken literally instead of being replaced
  // by the items of the previous answer.
  expect(titles).not.toContain('this')
})

test('the next step of a goal becomes a task after a confirmation, and stays linked to the goal', () => {
  const ask = 'Help me decide the next useful step toward my goal "Win 10 new customers by June".'
  // After “No”, the list must have only the tasks that exist without a confirmation. Adjust the
  // seven if that set changes.
  expect(talk(ask, 'No').world.use(dailyTasks).all()).toHaveLength(7)
  const { world } = talk(ask, 'yes', 'yes')
  const task = world
    .use(dailyTasks)
    .all()
    .find(({ title }) => title === 'Follow up on open quotes')
  const steps = world
    .use(goals)
    .all()
    .flatMap((goal) => goal.steps)
  // Exactly one step may carry the task's id, so neither a missing nor a doubled link passes.
  expect(steps.filter(({ task_id }) => task_id === task?.id)).toHaveLength(1)
})

test('the assistant suggests free times for the steps of a plan, and adds the steps to the calendar after a confirmation', () => {
  // The three turns name the plan, then the period, then give consent. The events are expected
  // only after the last one.
  const { world } = talk(
    'Help me schedule my saved plan "Storm season" (ID 1).',
    'next week',
    'yes',
  )
  const written = world
    .use(calendar)
    .events.all()
    .filter(({ link_kind }) => link_kind === 'plan')
  expect(written).toHaveLength(3)
  for (const { start } of written) expect(Date.parse(start)).toBeGreaterThan(Date.now())
})

test('asking the assistant for a recurring task creates a routine', () => {
  const { world } = talk(
    'Every Monday morning, list the quotes that expire this week',
    'Check the permits',
  )
  // “Monday morning” becomes minute 0 of hour 7 on weekday 1. The routine is found by this
  // schedule and not by its position, because another message follows the one that creates it.
  const made = world
    .use(routines)
    .getVisibleRoutines()
    .find(({ trigger_cron }) => trigger_cron === '0 7 * * 1')
  expect(made).toMatchObject({ status: 'active', trigger_config: { days: [1], time: '07:00' } })
})

// The dot doesn't match a line break, so the first pattern needs “Storm watch” on the line right
// after the quotes. The calendar pattern accepts days with and without appointments.
test.each([
  ['What did my routine find about Harbor Street?', /Quotes that expire.*\n.*Storm watch/],
  ['What’s on my calendar today?', /Safety|no appointments|Crew/],
  ['I’m in a meeting for 3 hours — monitor my emails', /next 3 hours/],
  ['Check the permits', /is a draft/],
  ['Start the timer for the Harbor Street job', /running for Harbor Street roof/],
  ['What did Tom do today?', /^Here’s what I know about Tom/],
])('“%s” is answered by the right tool', (text, says) => {
  expect(talk(text).answer).toMatch(says)
})

test('asking the assistant to log hours saves the hours for the named project', () => {
  expect(talk('Start the timer for Harbor Street', 'stop it').answer).toMatch(/^Timer stopped/)
  // This is a separate world, so the timer entry from the line above can't be mistaken for the
  // logged hours. The short name “Harbor Street” must be resolved to the full project name.
  const { world } = talk('Log 2.5 hours for Harbor Street yesterday')
  expect(
    world
      .use(time)
      .all()
      .find(({ hours }) => hours === 2.5),
  ).toMatchObject({
    project_name: 'Harbor Street roof',
    worker_name: 'Maya Lindqvist',
  })
})
