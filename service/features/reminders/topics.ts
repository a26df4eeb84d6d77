import { deviceTimeZone } from '../../../src/lib/time.ts'
import { toZonedDateTimeLocal } from '../../../src/lib/zones.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import { offer } from '../../assistant/next.ts'
import { comingOf, momentOf, placeIn, stillToCome, timeOf } from '../../assistant/spans.ts'
import type { Topic } from '../../assistant/topics.ts'
import { dateAndTime } from '../../company/dates.ts'
import reminders from './reminders.ts'
import { remind } from './skills.ts'
import { inWords } from './times.ts'

const REMINDERS: Topic = {
  called: 'reminders',
  pattern: /\breminders?\b/i,
  states: ['active', 'paused', 'delivered'],
  panel: 'reminders',
  example: 'Which reminders are coming up?',
  entries(world) {
    const { current, nextOf } = world.use(reminders)
    return current()
      .map((reminder) => {
        const { id, message, delivered_at, completed_at, series_status, resource_kind, schedule } =
          reminder
        // A series continues after each delivery.
        const isOver = completed_at ?? (resource_kind === 'series' ? null : delivered_at)
        const next = isOver ? null : nextOf(reminder)
        return {
          id,
          title: message,
          is: [isOver ? 'delivered' : (series_status ?? 'active')],
          on: next ?? isOver,
          facts: {
            At: next && dateAndTime(next).split(', ')[1],
            Repeats: resource_kind === 'series' ? inWords(schedule) : null,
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
      answer: (_turn, { id, title }) =>
        offer(
          { text: `This reminder would be deleted: **${title}**.` },
          'Should I delete it?',
          ({ world }) => {
            world.use(reminders).table.remove(id)
            return { text: 'It’s deleted.', events: [changed('reminders', Number(id))] }
          },
        ),
    },
    {
      pattern: /\b(?:move|postpone|(?:re)?schedule|snooze)\b/i,
      answer(turn, { id }, { sentence }) {
        const { table, nextOf, reschedule } = turn.world.use(reminders)
        const { message, resource_kind, schedule, ...known } = table.get(id)
        const when = placeIn(sentence)
        const moment = momentOf(when)
        if (!moment) return null
        if (resource_kind === 'series')
          return {
            text: `“${message}” repeats: ${inWords(schedule)}. You can change that in Reminders.`,
            events: [openPanel(turn, 'reminders')],
          }
        // If only a day is given, the reminder keeps its time. If only a time is given, it keeps
        // its day.
        const [day, time] = toZonedDateTimeLocal(
          nextOf(table.get(id)) ?? known.remind_at,
          deviceTimeZone(),
        ).split('T')
        const [span, clock] = [comingOf(when), timeOf(when)]
        const isSaid = Boolean(span ?? clock)
        const at = stillToCome(when, isSaid ? `${span?.from ?? day}T${clock ?? time}` : moment)
        if (at.getTime() < Date.now())
          return { text: `${dateAndTime(at.toISOString())} is over.`, next: { isMade: true } }
        const moved = reschedule(id, at.toISOString())
        return {
          text: `“${message}” comes on ${dateAndTime(nextOf(moved) ?? '')} now.`,
          events: [changed('reminders', Number(id))],
        }
      },
    },
  ],
}

export const topics: readonly Topic[] = [
  // "Write" and "draft" aren't included, because they mean a letter.
  {
    ...REMINDERS,
    pattern: /\b(?:add|create|make|new|set) (?:an? )?(?:new )?reminder\b/i,
    make: remind,
  },
  REMINDERS,
]
