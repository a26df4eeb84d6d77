import { openPanel } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { dateAndTime } from '../../company/dates.ts'
import routines, { IN_FLIGHT, type RoutineRun } from './routines.ts'

const WEEK_MS = 7 * 86_400_000
const GRAVE = ['major', 'minor']

const skills: Skill[] = [
  {
    example: 'Which routines ran this week, and did they succeed?',
    hears: /\broutines\b.*\b(?:ran|run this week|succeed|went)\b/i,
    answer(turn) {
      const { listed, runsOf } = turn.world.use(routines)
      const lines = listed().flatMap(({ id, name }) => {
        const runs = runsOf(id).filter(isOfThisWeek)
        const failed = runs.filter(({ status }) => status !== 'success' && !IN_FLIGHT.has(status))
        const outcome = failed.length === 0 ? 'all went well' : `${failed.length} need a look`
        return runs.length === 0 ? [] : [`- **${name}**: ${runs.length} runs, ${outcome}`]
      })
      return {
        steps: ['Looking at your routines…'],
        text: lines.length === 0 ? 'None ran this week.' : `This week:\n\n${lines.join('\n')}`,
        events: [openPanel(turn, 'routines')],
      }
    },
  },
  {
    hears: /\broutines\b.*\bf(?:ind|ound)\b/i,
    answer(turn) {
      const { listed, runsOf } = turn.world.use(routines)
      const found = listed()
        .flatMap(({ id, name }) => runsOf(id).map((run) => ({ ...run, name })))
        .filter((run) => run.summary && GRAVE.includes(run.significance) && isOfThisWeek(run))
        .toSorted((a, b) => GRAVE.indexOf(a.significance) - GRAVE.indexOf(b.significance))
      const lines = found.slice(0, 6).map(({ name, summary }) => `- ${name}: ${summary}`)
      return {
        steps: ['Reading what your routines have found…'],
        text: lines.length === 0 ? 'Nothing that needs you.' : lines.join('\n'),
        events: [openPanel(turn, 'routines')],
      }
    },
  },
  {
    hears: /\broutines\b.*\b(?:have|list|when)\b/i,
    answer(turn) {
      const { listed, runsOf } = turn.world.use(routines)
      const lines = listed().map(({ id, name, status, trigger_type }) => {
        const last = runsOf(id)[0]
        const ran = last ? `, last run ${dateAndTime(last.started_at)}` : ''
        return `- **${name}** (${status}): ${WHEN[trigger_type]}${ran}`
      })
      return {
        steps: ['Looking at your routines…'],
        text: `You have ${lines.length}:\n\n${lines.join('\n')}`,
        events: [openPanel(turn, 'routines')],
      }
    },
  },
  {
    example: '/storm-watch',
    hears: /^(?:run (?:the |my )?(?:routine )?(.+?)(?: routine)?(?: now)?|\/([a-z][\w-]+))$/i,
    answer(turn, name = '', slug = '') {
      const { listed, start } = turn.world.use(routines)
      const wanted = (name || slug).toLowerCase()
      const routine = listed().find((it) =>
        [it.name, it.slug, ...it.trigger_aliases.split(', ')].some(
          (known) => known.toLowerCase() === wanted,
        ),
      )
      if (!routine) return null
      if (routine.status !== 'active')
        return { text: `“${routine.name}” is ${routine.status}. Activate it first.` }
      start(routine, false)
      return {
        steps: ['Starting it…'],
        text: `“${routine.name}” is on its way. Its result will stand in Routine Results.`,
        events: [openPanel(turn, 'routines')],
      }
    },
  },
]
export default skills

const isOfThisWeek = ({ started_at }: RoutineRun) => Date.now() - Date.parse(started_at) < WEEK_MS

const WHEN = {
  schedule: 'runs on a schedule',
  chat: 'runs when you ask for it',
  manual: 'runs when you press Run',
}
