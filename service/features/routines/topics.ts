import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import { offer } from '../../assistant/next.ts'
import { momentOf } from '../../assistant/spans.ts'
import type { Topic } from '../../assistant/topics.ts'
import { dateAndTime } from '../../company/dates.ts'
import reminders from '../reminders/reminders.ts'
import routines, { IN_FLIGHT, type Routine } from './routines.ts'

export const ROUTINES: Topic = {
  called: 'routines',
  pattern: /\broutines?\b/i,
  states: ['active', 'failed', 'draft', 'paused', 'archived'],
  panel: 'routines',
  example: 'What did my routine find about Harbor Street?',
  entries(world) {
    const { visibleRoutines, runsOf } = world.use(routines)
    return visibleRoutines().map(({ id, name, slug, status, description, trigger_aliases }) => {
      const last = runsOf(id).find((run) => !IN_FLIGHT.has(run.status))
      const hasFailed = last !== undefined && last.status !== 'success'
      return {
        id,
        title: name,
        is: [status, hasFailed && 'failed'],
        changed: last?.started_at,
        about: [slug, trigger_aliases],
        needs: hasFailed ? (last?.error_message ?? 'Its last run had problems.') : null,
        facts: { Does: description },
        text: last?.summary,
      }
    })
  },
  acts: [
    {
      pattern: /\bf(?:ind|ound)\b|\bresults?\b/i,
      tells: true,
      answer: (_turn, { title, text }) => ({
        text: text
          ? `**${title}** found this:\n\n${text}`
          : `“${title}” doesn’t have any results yet.`,
      }),
    },
    {
      pattern: /\b(?:run|start) (?:it|this|the routine)\b/i,
      answer: (turn, { id }) => runOne(turn, turn.world.use(routines).routines.get(id)),
    },
    {
      pattern: /\b(?:pause|resume|activate)\b/i,
      answer({ world }, { id, title }, { sentence }) {
        const isPause = /\bpause\b/i.test(sentence)
        const status = isPause ? 'paused' : 'active'
        world.use(routines).routines.change(id, { status })
        const answer = {
          text: `“${title}” is ${status}.`,
          events: [changed('routines', Number(id))],
        }
        const until = isPause ? momentOf(sentence) : null
        if (!until) return answer
        return offer(
          answer,
          `Should I remind you on ${dateAndTime(until)} to resume it?`,
          (later) => {
            const reminder = later.world
              .use(reminders)
              .table.add({ message: `Resume the routine ${title}`, remind_at: until })
            return { text: 'I will.', events: [changed('reminders', reminder.id)] }
          },
        )
      },
    },
  ],
}

export const topics: readonly Topic[] = [ROUTINES]

export function runOne(turn: Turn, routine: Routine): Answer {
  const { id, name, status } = routine
  if (status !== 'active')
    return offer(
      { text: `“${name}” is ${status === 'draft' ? 'a draft' : status}.` },
      'Should I activate it, and run it now?',
      (later) => runOne(later, later.world.use(routines).routines.change(id, { status: 'active' })),
    )
  turn.world.use(routines).start(routine, false)
  return {
    steps: ['Starting it…'],
    text: `“${routine.name}” is running. You’ll find the results in Routine Results.`,
    events: [openPanel(turn, 'routines'), changed('routines', id)],
  }
}
