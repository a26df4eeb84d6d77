/*
 * Connects routines to the assistant's chat. The topic lists the visible routines as entries, with
 * details of a finished run, and its acts answer sentences about results, starting, pausing and
 * resuming. Answers that change something carry events naming the changed resource. Follow-up
 * questions keep their work in a callback that receives the next turn, so nothing in it happens
 * until that callback is called.
 */
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import { parseFutureTime } from '../../assistant/spans.ts'
import type { Topic } from '../../assistant/topics.ts'
import { formatDateAndTime } from '../../company/dates.ts'
import reminders from '../reminders/reminders.ts'
import routines, { IN_FLIGHT, type Routine } from './routines.ts'

export const ROUTINES: Topic = {
  called: 'routines',
  pattern: /\broutines?\b/i,
  states: ['active', 'failed', 'draft', 'paused', 'archived'],
  panel: 'routines',
  example: 'What did my routine find about Harbor Street?',
  entries(world) {
    const { getVisibleRoutines, getRuns } = world.use(routines)
    return getVisibleRoutines().map(({ id, name, slug, status, description, trigger_aliases }) => {
      // Takes the first run that isn't in flight, so a run still going on doesn't hide earlier
      // results. A routine without such a run has no `last`, and so counts as not failed and has
      // no text.
      const last = getRuns(id).find((run) => !IN_FLIGHT.has(run.status))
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
      isReadOnly: true,
      // `text` is the run summary set in `entries`. An empty or absent summary leads to the reply
      // that there are no results.
      answer: (_turn, { title, text }) => ({
        text: text
          ? `Here’s what **${title}** found:\n\n${text}`
          : `“${title}” doesn’t have any results yet.`,
      }),
    },
    {
      pattern: /\b(?:run|start) (?:it|this|the routine)\b/i,
      answer: (turn, { id }) =>
        startRoutineOrAskToActivate(turn, turn.world.use(routines).routines.get(id)),
    },
    {
      pattern: /\b(?:pause|resume|activate)\b/i,
      answer({ world }, { id, title }, { sentence }) {
        // Only the whole word “pause” pauses. “Resume the paused routine” doesn't contain it, so
        // the status becomes active, as it does for “activate”.
        const isPause = /\bpause\b/i.test(sentence)
        const status = isPause ? 'paused' : 'active'
        world.use(routines).routines.change(id, { status })
        const answer = {
          text: `“${title}” is ${status}.`,
          events: [createResourceChangedEvent('routines', Number(id))],
        }
        // A time matters only when pausing. Without one, the plain answer is returned and no
        // reminder is offered.
        const until = isPause ? parseFutureTime(sentence) : null
        if (!until) return answer
        return addYesNoQuestion(
          answer,
          `Should I remind you on ${formatDateAndTime(until)} to resume it?`,
          (nextTurn) => {
            // Uses the world of the next turn, and `until` from the sentence that paused the
            // routine.
            const reminder = nextTurn.world
              .use(reminders)
              .table.add({ message: `Resume the routine ${title}`, remind_at: until })
            return {
              text: 'I will.',
              events: [createResourceChangedEvent('reminders', reminder.id)],
            }
          },
        )
      },
    },
  ],
}

export const topics: readonly Topic[] = [ROUTINES]

/**
 * Starts an active routine, and otherwise asks first. For a draft, the callback sets the status to
 * active and passes the changed routine back to this function, which then gets past the status
 * check and starts the run. Passing the old routine would ask the same question again.
 */
export function startRoutineOrAskToActivate(turn: Turn, routine: Routine): Answer {
  const { id, name, status } = routine
  if (status !== 'active')
    return addYesNoQuestion(
      { text: `“${name}” is ${status === 'draft' ? 'a draft' : status}.` },
      'Should I activate it and run it now?',
      (nextTurn) =>
        startRoutineOrAskToActivate(
          nextTurn,
          nextTurn.world.use(routines).routines.change(id, { status: 'active' }),
        ),
    )
  turn.world.use(routines).startRun(routine, false)
  return {
    steps: ['Starting it…'],
    text: `“${routine.name}” is running. You’ll find the results in Routine Results.`,
    events: [createOpenPanelEvent(turn, 'routines'), createResourceChangedEvent('routines', id)],
  }
}
