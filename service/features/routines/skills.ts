/*
 * Answers chat messages about routines: what ran, what was found, when routines run, and requests
 * to start or create one. In each skill, the groups that the pattern captures line up with the
 * parameters after `turn`, and a null answer means that the skill has nothing to say. Questions
 * read the visible routines and their runs from the world of the turn. Requests go through
 * startRoutineByPhrase or createRoutine, and the latter adds a row to the table.
 */
import {
  buildScheduleCron,
  type ScheduleFrequency,
} from '../../../src/panels/routines/editor/schedule/cron.ts'
import {
  buildTriggerConfig,
  getDefaultRoutineTrigger,
  type Trigger,
} from '../../../src/panels/routines/editor/schedule/schedule.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { answerFromRecords } from '../../assistant/lookUp.ts'
import { addYesNoQuestion } from '../../assistant/next.ts'
import {
  askToIgnoreDateException,
  parseRepeatSchedule,
  type Repeats,
} from '../../assistant/repeats.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseDateRange } from '../../assistant/spans.ts'
import { toEntryChoices, describeEntry } from '../../assistant/answerAboutEntries.ts'
import { capitalize, containsWords } from '../../assistant/words.ts'
import { formatDateAndTime, dateFromNow } from '../../company/dates.ts'
import session from '../app/session.ts'
import { buildRoutineDraftResponse } from './drafts.ts'
import routines, { IN_FLIGHT, type Routine, type RoutineRun } from './routines.ts'
import { ROUTINES, startRoutineOrAskToActivate } from './topics.ts'

const WEEK_MS = 7 * 86_400_000
/**
 * The order is also the sort order of the findings, so the most important level comes first.
 */
const SIGNIFICANT_LEVELS = ['major', 'minor']

const skills: Skill[] = [
  {
    example: 'Which routines ran this week, and did they succeed?',
    pattern: /\broutines\b.*\b(?:ran|run this week|succeed|went)\b/i,
    answer(turn) {
      const { getVisibleRoutines, getRuns } = turn.world.use(routines)
      const lines = getVisibleRoutines().flatMap(({ id, name }) => {
        const runs = getRuns(id).filter(isRunWithinLastWeek)
        // Everything that neither succeeded nor has a status in IN_FLIGHT counts as a problem,
        // including cancelled runs and those stopped at a limit.
        const failedRuns = runs.filter(
          ({ status }) => status !== 'success' && !IN_FLIGHT.has(status),
        )
        const outcome =
          failedRuns.length === 0 ? 'all successful' : `${failedRuns.length} with problems`
        // The empty array makes flatMap drop routines without a run this week, so `lines` is empty
        // exactly when nothing ran.
        return runs.length === 0 ? [] : [`- **${name}**: ${runs.length} runs, ${outcome}`]
      })
      return {
        steps: ['Looking at your routines…'],
        text:
          lines.length === 0
            ? 'None of your routines ran this week.'
            : `This week:\n\n${lines.join('\n')}`,
        events: [createOpenPanelEvent(turn, 'routines')],
      }
    },
  },
  {
    example: 'What did my routine find about Harbor Street?',
    pattern: /^what did (.+?) find(?: out)?(?: about (.+))?$/i,
    answer(turn, who = '', about = '') {
      const all = getRoutineRunsWithSummary(turn)
      // The routine's name is looked for in the user's words, not the reverse, so “my storm watch
      // routine” can still match “Storm watch”.
      const runsOfNamedRoutines = all.filter(({ name }) => containsWords(who, name))
      // The pattern also fits questions about people, such as “what did the inspector find”.
      // Unless the words name a routine or end in something like “my routine” or “it”, the skill
      // gives up here.
      if (runsOfNamedRoutines.length === 0 && !/\b(?:routines?|last run|it)$/i.test(who))
        return null
      const matchingRuns = (runsOfNamedRoutines.length > 0 ? runsOfNamedRoutines : all).filter(
        ({ name, summary, output }) =>
          !about || containsWords(`${name} ${summary} ${output}`, about),
      )
      const [latest] = matchingRuns
      if (!latest) return { text: `None of your routines have found anything about “${about}”.` }
      // The runs are sorted newest first, so keeping the first one of each name keeps the latest
      // result per routine. A question about a topic lists up to six routines; without a topic,
      // only the latest run is shown.
      const lines = matchingRuns
        .filter((run, index) => index === matchingRuns.findIndex(({ name }) => name === run.name))
        .slice(0, about ? 6 : 1)
        .map((run) => `- **${run.name}**, ${formatDateAndTime(run.started_at)}: ${run.summary}`)
      return {
        steps: ['Reading your routines’ results…'],
        text: lines.join('\n'),
        events: [createOpenPanelEvent(turn, 'routines')],
      }
    },
  },
  {
    pattern: /\broutines\b.*\bf(?:ind|ound)\b/i,
    answer(turn) {
      // Filtering has to come before sorting: a level missing from SIGNIFICANT_LEVELS would get
      // index −1 and end up on top. The sort is stable, so runs of the same level stay newest
      // first.
      const matches = getRoutineRunsWithSummary(turn)
        .filter(
          (run) =>
            run.summary &&
            SIGNIFICANT_LEVELS.includes(run.significance) &&
            isRunWithinLastWeek(run),
        )
        .toSorted(
          (a, b) =>
            SIGNIFICANT_LEVELS.indexOf(a.significance) - SIGNIFICANT_LEVELS.indexOf(b.significance),
        )
      const lines = matches.slice(0, 6).map(({ name, summary }) => `- ${name}: ${summary}`)
      return {
        steps: ['Reading your routines’ results…'],
        text: lines.length === 0 ? 'Nothing needs your attention.' : lines.join('\n'),
        events: [createOpenPanelEvent(turn, 'routines')],
      }
    },
  },
  {
    pattern: /\broutines\b.*\b(?:have|list|when)\b/i,
    answer(turn) {
      const { getVisibleRoutines, getRuns } = turn.world.use(routines)
      const lines = getVisibleRoutines().map(({ id, name, status, trigger_type }) => {
        // Relies on getRuns returning the newest run first.
        const last = getRuns(id)[0]
        const ran = last ? `, last run ${formatDateAndTime(last.started_at)}` : ''
        return `- **${name}** (${status}): ${WHEN[trigger_type]}${ran}`
      })
      return {
        steps: ['Looking at your routines…'],
        text: `You have ${lines.length}:\n\n${lines.join('\n')}`,
        events: [createOpenPanelEvent(turn, 'routines')],
        next: toEntryChoices(ROUTINES.entries(turn.world), (nextTurn, entry) =>
          describeEntry(nextTurn, ROUTINES, entry),
        ),
      }
    },
  },
  {
    example: '/storm-watch',
    pattern: /^(?:run (?:the |my )?(?:routine )?(.+?)(?: routine)?(?: now)?|\/([a-z][\w-]+))$/i,
    // Only one of the two groups can match, and the other falls back to its default, so `||` picks
    // the one that was used.
    answer: (turn, name = '', slug = '') => startRoutineByPhrase(turn, name || slug, true),
  },
  {
    // The whole message can be a phrase that users have defined to start a routine. It doesn't have
    // to begin with "run".
    pattern: /^(\S.{2,80})$/,
    // This pattern fits almost any message of 3 to 81 characters, so names and slugs are excluded.
    // Otherwise, merely mentioning a routine by its exact name would start it.
    answer: (turn, words = '') => startRoutineByPhrase(turn, words, false),
  },
  {
    example: 'Every Monday morning, list the quotes expiring this week',
    pattern:
      /^((?:every|each|once a) (?:[^,:]+, .+|[^:]+ (?:send|tell|show|check|watch|summarize|compare|list) .+)|(?:check|watch|summarize|compare|list) .+ (?<!for )(?:every|each) .+)$/i,
    // Without a schedule that can be parsed, no routine is created, not even a draft.
    answer(turn, task = '') {
      return parseRepeatSchedule(task) && createRoutine(turn, task)
    },
  },
  {
    example: 'Tell me when a competitor changes its prices',
    // A sentence that begins with "tell me when" can ask for a routine, but also be a question,
    // such as "tell me when my next meeting is". So answer it first, and then offer to create a
    // routine.
    pattern: /^(?:tell|alert|notify) me ((?:when|if|as soon as) .+)$/i,
    // The schedule is passed explicitly because the task itself names no time, and createRoutine
    // would otherwise save a draft. It has to fit the “every morning” in the question. Nothing is
    // created until the user says yes.
    answer: (turn, event = '') =>
      addYesNoQuestion(
        answerFromRecords(turn, event) ?? { text: 'I don’t know that yet.' },
        'Should I check for that every morning?',
        (nextTurn) =>
          createRoutine(nextTurn, `Tell me ${event}`, {
            frequency: 'days',
            interval: 1,
            weekdays: [],
            time: '08:00',
          }),
      ),
  },
  {
    pattern: /^(?:set up|create|make|add) an? (?:new )?routine(?: that| which| to|:) (.+)$/i,
    answer: (turn, task = '') => createRoutine(turn, task),
  },
  {
    pattern: /^i need a custom workflow: (.+)$/i,
    // Null isn't the same as leaving the argument out: it keeps the default from parsing the task,
    // so the result is a draft even if the text mentions a schedule.
    answer: (turn, task = '') => createRoutine(turn, task, null),
  },
]
export default skills

/**
 * Compares the whole phrase, ignoring case, with the comma-separated aliases and, if allowed, the
 * name and slug. The first visible routine that matches wins; without a match, the answer is null.
 */
function startRoutineByPhrase(turn: Turn, phrase: string, canMatchName: boolean): Answer | null {
  const normalizedPhrase = phrase.toLowerCase()
  const routine = turn.world
    .use(routines)
    .getVisibleRoutines()
    .find(({ name, slug, trigger_aliases }) =>
      [...(canMatchName ? [name, slug] : []), ...trigger_aliases.split(', ')].some(
        (alias) => alias.toLowerCase() === normalizedPhrase,
      ),
    )
  return routine ? startRoutineOrAskToActivate(turn, routine) : null
}

/**
 * Creates a routine for a task. If the task doesn't say when to repeat it, the routine is saved as
 * a draft.
 */
function createRoutine(turn: Turn, task: string, repeats = parseRepeatSchedule(task)): Answer {
  // This has to happen before anything is saved, because the user may still have to agree to a
  // schedule without the exception. The follow-up calls createRoutine again with the new words,
  // and keeps the first schedule if those can't be parsed.
  const offered =
    repeats &&
    askToIgnoreDateException(task, (nextTurn, words) =>
      createRoutine(nextTurn, words, parseRepeatSchedule(words) ?? repeats),
    )
  if (offered) return offered
  const { routines: table } = turn.world.use(routines)
  const words = capitalize(task)
  // Null both when the task names no schedule and when routines don't support it. Either way, the
  // routine becomes a draft.
  const schedule = repeats && toRoutineScheduleFields(repeats, task)
  const { name, ...draft } = buildRoutineDraftResponse(words, 'single') as Routine
  const slug = name.toLowerCase().replaceAll(/[^a-z0-9]+/g, '-')
  // If the slug is taken, the number of routines is appended: with nine in the table,
  // `storm-watch` becomes `storm-watch-9`. The schedule is spread last so that its active status
  // replaces the one from the draft; spreading null adds nothing.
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
      ? `I’ve created the routine “${name}”. It will run automatically: ${words}.`
      : `I’ve created “${name}” as a draft. Open it to choose when it should run, then activate it.`,
    events: [createOpenPanelEvent(turn, 'routines'), createResourceChangedEvent('routines', id)],
  }
}

/**
 * Converts a schedule to the format of the routine editor. Returns null if routines don't support
 * this schedule.
 */
function toRoutineScheduleFields(
  { frequency, interval, weekdays, month, time }: Repeats,
  task: string,
) {
  // Interval and frequency form one key: “2 weeks” gives `biweekly`, while “3 days” has no entry
  // and leads to null.
  const schedule_frequency = FREQUENCIES[`${interval} ${frequency}`]
  if (!schedule_frequency || month?.month_mode === 'nth') return null
  // Weekdays are set only if there are some, because an empty list would overwrite the default
  // days. The start date comes from the task, or else is today.
  const trigger: Trigger = {
    ...getDefaultRoutineTrigger(),
    trigger_type: 'schedule',
    schedule_frequency,
    schedule_time: time,
    ...(weekdays.length > 0 && { schedule_days: weekdays }),
    schedule_start_date: parseDateRange(task)?.from ?? dateFromNow(0),
    schedule_month_day: month?.month_day ?? 1,
  }
  // The cron expression and the config are built from the same trigger, so they describe the same
  // schedule.
  return {
    status: 'active',
    trigger_type: 'schedule',
    trigger_cron: buildScheduleCron(trigger),
    trigger_config: buildTriggerConfig(trigger),
  } satisfies Partial<Routine>
}

const FREQUENCIES: Record<string, ScheduleFrequency> = {
  '1 days': 'daily',
  '1 weeks': 'weekly',
  '2 weeks': 'biweekly',
  '1 months': 'monthly',
}

/** Returns the results of all routines that the user can see, newest first. */
function getRoutineRunsWithSummary({ world }: Turn) {
  const { getVisibleRoutines, getRuns } = world.use(routines)
  // Runs without a summary are dropped, since the answers quote it. Sorting compares the dates as
  // text, which requires `started_at` to have one sortable format throughout.
  return getVisibleRoutines()
    .flatMap(({ id, name }) => getRuns(id).map((run) => ({ ...run, name })))
    .filter(({ summary }) => summary)
    .toSorted((a, b) => b.started_at.localeCompare(a.started_at))
}

/**
 * A sliding window of seven times 24 hours, not a calendar week. A date that can't be parsed gives
 * NaN, and the run is left out.
 */
const isRunWithinLastWeek = ({ started_at }: RoutineRun) =>
  Date.now() - Date.parse(started_at) < WEEK_MS

const WHEN = {
  schedule: 'runs on a schedule',
  chat: 'runs when you ask for it',
  manual: 'runs when you choose Run',
}
