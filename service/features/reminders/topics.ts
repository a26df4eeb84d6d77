/*
 * Lets the assistant list, delete, move and create reminders in a conversation. Entries are built
 * from the reminders table, and their ids lead the actions back to the stored rows. Deleting waits
 * for a confirmation, while moving takes effect at once. Both then return an event that reports
 * the changed reminder.
 */
import { deviceTimeZone } from '../../../src/lib/time.ts'
import { toZonedDateTimeLocal } from '../../../src/lib/timeZones.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import {
  parseUpcomingDateRange,
  parseFutureTime,
  getNewTimePhrase,
  moveToNextWeekIfPast,
  parseTimeOfDay,
} from '../../assistant/spans.ts'
import type { Topic } from '../../assistant/topics.ts'
import { formatDateAndTime } from '../../company/dates.ts'
import reminders from './reminders.ts'
import { createReminder } from './skills.ts'
import { describeSchedule } from './times.ts'

const REMINDERS: Topic = {
  called: 'reminders',
  pattern: /\breminders?\b/i,
  states: ['active', 'paused', 'delivered'],
  panel: 'reminders',
  example: 'Which reminders are coming up?',
  // Reminders with an upcoming time come first, soonest first. The finished ones follow, sorted by
  // when they were completed or delivered.
  entries(world) {
    const { getCurrentReminders, getNextReminderTime } = world.use(reminders)
    return getCurrentReminders()
      .map((reminder) => {
        const { id, message, delivered_at, completed_at, series_status, resource_kind, schedule } =
          reminder
        // Unlike a single reminder, a repeating one isn't finished after it was delivered.
        const isOver = completed_at ?? (resource_kind === 'series' ? null : delivered_at)
        // A finished reminder has no next time, so its entry falls back to the time in isOver.
        // Completed reminders are also listed under the state "delivered".
        const next = isOver ? null : getNextReminderTime(reminder)
        return {
          id,
          title: message,
          is: [isOver ? 'delivered' : (series_status ?? 'active')],
          on: next ?? isOver,
          facts: {
            At: next && formatDateAndTime(next).split(', ')[1],
            Repeats: resource_kind === 'series' ? describeSchedule(schedule) : null,
          },
        }
      })
      .toSorted(
        (a, b) =>
          Number(!a.facts.At) - Number(!b.facts.At) || (a.on ?? '').localeCompare(b.on ?? ''),
      )
  },
  acts: [
    {
      pattern: /\b(?:delete|remove|cancel)\b/i,
      // Nothing is removed yet: the callback runs after the user's answer and gets its own world,
      // which it uses for the deletion.
      answer: (_turn, { id, title }) =>
        addYesNoQuestion(
          { text: `This reminder would be deleted: **${title}**.` },
          'Should I delete it?',
          ({ world }) => {
            world.use(reminders).table.remove(id)
            return {
              text: 'It’s deleted.',
              events: [createResourceChangedEvent('reminders', Number(id))],
            }
          },
        ),
    },
    {
      pattern: /\b(?:move|postpone|(?:re)?schedule|snooze)\b/i,
      answer(turn, { id }, { sentence }) {
        const { table, getNextReminderTime, reschedule } = turn.world.use(reminders)
        const { message, resource_kind, schedule, ...reminder } = table.get(id)
        const when = getNewTimePhrase(sentence)
        const moment = parseFutureTime(when)
        // Without a recognizable future time, there is nothing to move the reminder to.
        if (!moment) return null
        // A series follows its schedule instead of one stored time, so the user is sent to the
        // panel and nothing is changed.
        if (resource_kind === 'series')
          return {
            text: `“${message}” repeats ${describeSchedule(schedule).replace('Every', 'every')}. You can change that in Reminders.`,
            events: [createOpenPanelEvent(turn, 'reminders')],
          }
        // If only a day is given, the reminder keeps its time. If only a time is given, it keeps
        // its day.
        const [day, time] = toZonedDateTimeLocal(
          getNextReminderTime(table.get(id)) ?? reminder.remind_at,
          deviceTimeZone(),
        ).split('T')
        const [span, clock] = [parseUpcomingDateRange(when), parseTimeOfDay(when)]
        // If neither a day nor a time of day was recognized in the phrase, the moment parsed above
        // is used as it is. Otherwise the missing half comes from the reminder: with a new day and
        // no time, one set for 09:00 stays at 09:00.
        const isSaid = Boolean(span ?? clock)
        const at = moveToNextWeekIfPast(
          when,
          isSaid ? `${span?.from ?? day}T${clock ?? time}` : moment,
        )
        // The combined time can be in the past even though the parsed moment wasn't, for example
        // if the kept time of day is already over today.
        if (at.getTime() < Date.now())
          return {
            text: `${formatDateAndTime(at.toISOString())} has already passed.`,
            next: { isMade: true },
          }
        // The reply reads the time from the rescheduled row, so it states what was stored.
        const moved = reschedule(id, at.toISOString())
        return {
          text: `I’ve moved “${message}” to ${formatDateAndTime(getNextReminderTime(moved) ?? '')}.`,
          events: [createResourceChangedEvent('reminders', Number(id))],
        }
      },
    },
  ],
}

/**
 * “Create a reminder” matches both patterns, so the narrower topic comes first.
 */
export const topics: readonly Topic[] = [
  // Matches requests for a new reminder. "Write" and "draft" aren't included, because "draft a
  // reminder" asks for a letter to a customer.
  {
    ...REMINDERS,
    pattern: /\b(?:add|create|make|new|set) (?:an? )?(?:new )?reminder\b/i,
    make: createReminder,
  },
  REMINDERS,
]
