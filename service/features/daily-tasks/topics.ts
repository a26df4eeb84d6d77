/*
 * Describes the daily tasks as a topic that the assistant can search and act on. Table rows are
 * turned into entries with states, a date and facts, and the acts change the row behind an entry
 * by its id. Rescheduling takes effect at once, while deleting and completing wait for a yes.
 */
import { formatDate } from '../../../src/lib/time.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import { parseUpcomingDateRange, getNewTimePhrase } from '../../assistant/spans.ts'
import type { Topic } from '../../assistant/topics.ts'
import { dateFromNow } from '../../company/dates.ts'
import dailyTasks from './tasks.ts'

export const TASKS: Topic = {
  called: 'tasks',
  pattern: /\b(?:tasks?|to-?dos?|my list|do first|left to do)\b/i,
  states: ['open', 'done', 'overdue'],
  panel: 'daily_tasks',
  example: 'Which tasks are open?',
  entries: (world) =>
    world
      .use(dailyTasks)
      .all()
      .map(({ id, title, priority, due_date, completed_at }) => {
        // A task due today isn't overdue yet, and a completed one no longer counts as overdue.
        const isOverdue = !completed_at && due_date && due_date < dateFromNow(0)
        // The main state must come first in this list, because the sort below checks only the
        // first element to put completed tasks at the end. Tasks with the same state keep the
        // table's order.
        return {
          id,
          title,
          is: completed_at ? ['done'] : ['open', isOverdue && 'overdue'],
          on: completed_at ?? due_date ?? dateFromNow(0),
          needs: isOverdue ? 'It’s past its due date.' : null,
          facts: { Priority: `${priority} priority` },
        }
      })
      .toSorted((a, b) => Number(a.is[0] === 'done') - Number(b.is[0] === 'done')),
  acts: [
    {
      pattern: /\b(?:move|postpone|(?:re)?schedule)\b/i,
      answer({ world }, { id, title }, { sentence }) {
        // A range such as a whole week sets its last day as the due date. If the sentence names no
        // new time, the act returns null and changes nothing.
        const due_date = parseUpcomingDateRange(getNewTimePhrase(sentence))?.to
        if (!due_date) return null
        world.use(dailyTasks).change(id, { due_date })
        return {
          text: `“${title}” is now due ${formatDate(due_date)}.`,
          events: [createResourceChangedEvent('daily_tasks', Number(id))],
        }
      },
    },
    // The following actions ask for a confirmation, because the user's words may only partly match
    // the task's title.
    {
      pattern: /\b(?:delete|remove)\b/i,
      answer: (_turn, { id, title }) =>
        addYesNoQuestion(
          { text: `“${title}” would be deleted.` },
          'Should I delete it?',
          ({ world }) => {
            // The removal is inside the callback, so the task stays in the table while the
            // question is open. The callback uses the world of the turn that it is called with.
            world.use(dailyTasks).remove(id)
            return {
              text: 'It’s off your list.',
              events: [createResourceChangedEvent('daily_tasks', Number(id))],
            }
          },
        ),
    },
    {
      pattern: /\b(?:mark|complete|finish(?:ed)?|(?:check|tick) off|is done)\b/i,
      answer: (_turn, { id, title }) =>
        addYesNoQuestion({ text: `This is “${title}”.` }, 'Should I check it off?', ({ world }) => {
          // Completing a task means storing the current time, taken when the user confirms and not
          // when the question is asked.
          world.use(dailyTasks).change(id, { completed_at: new Date().toISOString() })
          return {
            text: `Done: “${title}”.`,
            events: [createResourceChangedEvent('daily_tasks', Number(id))],
          }
        }),
    },
  ],
}

export const topics: readonly Topic[] = [TASKS]
