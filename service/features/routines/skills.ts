import {
  buildScheduleCron,
  buildTriggerConfig,
  createTrigger,
  type ScheduleFrequency,
  type Trigger,
} from '../../../src/panels/routines/editor/schedule/schedule.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel } from '../../assistant/events.ts'
import { lookUp } from '../../assistant/lookUp.ts'
import { offer } from '../../assistant/next.ts'
import { offerEveryTime, repeatsOf, type Repeats } from '../../assistant/repeats.ts'
import type { Skill } from '../../assistant/skills.ts'
import { spanOf } from '../../assistant/spans.ts'
import { choicesOf, tell } from '../../assistant/tell.ts'
import { capitalized, mentions } from '../../assistant/words.ts'
import { dateAndTime, dateFromNow } from '../../company/dates.ts'
import session from '../app/session.ts'
import { draftOf } from './drafts.ts'
import routines, { IN_FLIGHT, type Routine, type RoutineRun } from './routines.ts'
import { ROUTINES, runOne } from './topics.ts'

const WEEK_MS = 7 * 86_400_000
const GRAVE = ['major', 'minor']

const skills: Skill[] = [
  {
    example: 'Which routines ran this week, and did they succeed?',
    pattern: /\broutines\b.*\b(?:ran|run this week|succeed|went)\b/i,
    answer(turn) {
      const { visibleRoutines, runsOf } = turn.world.use(routines)
      const lines = visibleRoutines().flatMap(({ id, name }) => {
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
    example: 'What did my routine find about Harbor Street?',
    pattern: /^what did (.+?) find(?: out)?(?: about (.+))?$/i,
    answer(turn, who = '', about = '') {
      const all = resultsIn(turn)
      const named = all.filter(({ name }) => mentions(who, name))
      if (named.length === 0 && !/\b(?:routines?|last run|it)$/i.test(who)) return null
      const found = (named.length > 0 ? named : all).filter(
        ({ name, summary, output }) => !about || mentions(`${name} ${summary} ${output}`, about),
      )
      const [latest] = found
      if (!latest) return { text: `None of your routines have found anything about “${about}”.` }
      const lines = found
        .filter((run, index) => index === found.findIndex(({ name }) => name === run.name))
        .slice(0, about ? 6 : 1)
        .map((run) => `- **${run.name}**, ${dateAndTime(run.started_at)}: ${run.summary}`)
      return {
        steps: ['Reading what your routines have found…'],
        text: lines.join('\n'),
        events: [openPanel(turn, 'routines')],
      }
    },
  },
  {
    pattern: /\broutines\b.*\bf(?:ind|ound)\b/i,
    answer(turn) {
      const found = resultsIn(turn)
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
    pattern: /\broutines\b.*\b(?:have|list|when)\b/i,
    answer(turn) {
      const { visibleRoutines, runsOf } = turn.world.use(routines)
      const lines = visibleRoutines().map(({ id, name, status, trigger_type }) => {
        const last = runsOf(id)[0]
        const ran = last ? `, last run ${dateAndTime(last.started_at)}` : ''
        return `- **${name}** (${status}): ${WHEN[trigger_type]}${ran}`
      })
      return {
        steps: ['Looking at your routines…'],
        text: `You have ${lines.length}:\n\n${lines.join('\n')}`,
        events: [openPanel(turn, 'routines')],
        next: choicesOf(ROUTINES.entries(turn.world), (later, entry) =>
          tell(later, ROUTINES, entry),
        ),
      }
    },
  },
  {
    example: '/storm-watch',
    pattern: /^(?:run (?:the |my )?(?:routine )?(.+?)(?: routine)?(?: now)?|\/([a-z][\w-]+))$/i,
    answer: (turn, name = '', slug = '') => run(turn, name || slug, true),
  },
  {
    // Starts a routine by its own words, without "run".
    pattern: /^(\S.{2,80})$/,
    answer: (turn, words = '') => run(turn, words, false),
  },
  {
    example: 'Every Monday morning, list the quotes that expire this week',
    pattern:
      /^((?:every|each|once a) (?:[^,:]+, .+|[^:]+ (?:send|tell|show|check|watch|summarize|compare|list) .+)|(?:check|watch|summarize|compare|list) .+ (?<!for )(?:every|each) .+)$/i,
    answer(turn, task = '') {
      return repeatsOf(task) && make(turn, task)
    },
  },
  {
    example: 'Tell me when a competitor changes its prices',
    // This can also be a question: "tell me when my next meeting is".
    pattern: /^(?:tell|alert|notify) me ((?:when|if|as soon as) .+)$/i,
    answer: (turn, event = '') =>
      offer(
        lookUp(turn, event) ?? { text: 'I don’t know that yet.' },
        'Should I look for that every morning?',
        (later) =>
          make(later, `Tell me ${event}`, {
            frequency: 'days',
            interval: 1,
            weekdays: [],
            time: '08:00',
          }),
      ),
  },
  {
    pattern: /^(?:set up|create|make|add) an? (?:new )?routine(?: that| which| to|:) (.+)$/i,
    answer: (turn, task = '') => make(turn, task),
  },
  {
    pattern: /^i need a custom workflow: (.+)$/i,
    answer: (turn, task = '') => make(turn, task, null),
  },
]
export default skills

function run(turn: Turn, words: string, isNamed: boolean): Answer | null {
  const wanted = words.toLowerCase()
  const routine = turn.world
    .use(routines)
    .visibleRoutines()
    .find(({ name, slug, trigger_aliases }) =>
      [...(isNamed ? [name, slug] : []), ...trigger_aliases.split(', ')].some(
        (known) => known.toLowerCase() === wanted,
      ),
    )
  return routine ? runOne(turn, routine) : null
}

/** Without a time, the routine is saved as a draft. */
function make(turn: Turn, task: string, repeats = repeatsOf(task)): Answer {
  const offered =
    repeats &&
    offerEveryTime(task, (later, words) => make(later, words, repeatsOf(words) ?? repeats))
  if (offered) return offered
  const { routines: table } = turn.world.use(routines)
  const words = capitalized(task)
  const schedule = repeats && scheduleOf(repeats, task)
  const { name, ...draft } = draftOf(words, 'single') as Routine
  const slug = name.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-')
  const { id } = table.add({
    name,
    ...draft,
    slug: table.all().some((it) => it.slug === slug) ? `${slug}-${table.all().length}` : slug,
    user_task_description: words,
    owner_id: turn.world.use(session).user.id,
    ...schedule,
  })
  return {
    steps: ['Writing the routine…'],
    text: schedule
      ? `“${name}” is now in your routines and starts automatically: ${words}.`
      : `“${name}” is a draft in your routines. Choose when it should run there, and activate it.`,
    events: [openPanel(turn, 'routines'), changed('routines', id)],
  }
}

/** The schedule as the editor would save it. Null if routines don't support it. */
function scheduleOf({ frequency, interval, weekdays, month, time }: Repeats, task: string) {
  const schedule_frequency = RHYTHMS[`${interval} ${frequency}`]
  if (!schedule_frequency || month?.month_mode === 'nth') return null
  const trigger: Trigger = {
    ...createTrigger(),
    trigger_type: 'schedule',
    schedule_frequency,
    schedule_time: time,
    ...(weekdays.length > 0 && { schedule_days: weekdays }),
    schedule_start_date: spanOf(task)?.from ?? dateFromNow(0),
    schedule_month_day: month?.month_day ?? 1,
  }
  return {
    status: 'active',
    trigger_type: 'schedule',
    trigger_cron: buildScheduleCron(trigger),
    trigger_config: buildTriggerConfig(trigger),
  } satisfies Partial<Routine>
}

const RHYTHMS: Record<string, ScheduleFrequency> = {
  '1 days': 'daily',
  '1 weeks': 'weekly',
  '2 weeks': 'biweekly',
  '1 months': 'monthly',
}

/** Newest first. */
function resultsIn({ world }: Turn) {
  const { visibleRoutines, runsOf } = world.use(routines)
  return visibleRoutines()
    .flatMap(({ id, name }) => runsOf(id).map((run) => ({ ...run, name })))
    .filter(({ summary }) => summary)
    .toSorted((a, b) => b.started_at.localeCompare(a.started_at))
}

const isOfThisWeek = ({ started_at }: RoutineRun) => Date.now() - Date.parse(started_at) < WEEK_MS

const WHEN = {
  schedule: 'runs on a schedule',
  chat: 'runs when you ask for it',
  manual: 'runs when you press Run',
}
