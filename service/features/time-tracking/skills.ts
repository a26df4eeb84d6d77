/*
 * Lets users log hours, run a timer and ask about hours or flagged entries in plain sentences. The
 * assistant matches a sentence with a skill's pattern, and the captured groups become the
 * arguments of its `answer`. Commands that need a project first resolve its name, which may take
 * another turn with the user, and then continue in a callback with the newer turn. Data is read
 * and written through the `time` feature, and replies carry events that open the time-tracking
 * panel or report a changed entry.
 */
import type { Answer, Turn } from '../../assistant/answer.ts'
import {
  createResourceChangedEvent,
  createOpenPanelEvent,
  combineAnswers,
} from '../../assistant/events.ts'
import {
  findBySimilarName,
  findRowsByName,
  performOrAskWhichRow,
} from '../../assistant/findRowsByName.ts'
import { askForDetails } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { parseDateRange, removeAllTimePhrases } from '../../assistant/spans.ts'
import { overlapsDateSpan } from '../../assistant/answerAboutEntries.ts'
import { containsWords } from '../../assistant/words.ts'
import { dateFromNow } from '../../company/dates.ts'
import session from '../app/session.ts'
import projects from '../projects/projects.ts'
import people from '../users/people.ts'
import time, { type TimeEntry } from './time.ts'

/**
 * `stopTimer` is referenced directly while this array is built, which works only because it is a
 * hoisted function declaration. `startTimer` is a constant defined further down, so it may only be
 * used inside functions that run later.
 */
const skills: Skill[] = [
  {
    example: 'Log 2 hours for Harbor Street roof yesterday',
    pattern:
      /^log (\d+(?:[.,]\d+)?) hours? (?:on|for) (.+?)(?: (?:for )?(?:on )?(?:last )?(today|yesterday|(?:mon|tues|wednes|thurs|fri|satur|sun)day))?$/i,
    // Log several entries separately, as in "2 hours for the roof and 3 for the yard".
    answer(turn, hours = '', project = '', day = 'today') {
      // The pattern captures the first number separately, so it is put back before splitting. "Log
      // 2 hours for the roof and 3 for the yard" becomes "2 for the roof and 3 for the yard", and
      // then the parts "2 for the roof" and "3 for the yard".
      const parts = `${hours} for ${project}`.split(NEXT_HOURS).map((part): HoursEntry => {
        const [, count = '', about = ''] = /^(\S+) (?:hours? )?(?:on|for) (.+)$/i.exec(part) ?? []
        return { hours: count, about }
      })
      return logHours(turn, parts, day)
    },
  },
  {
    example: 'Start the timer for Harbor Street roof',
    pattern: /^start (?:(?:the|a|my) )?timer(?: (?:for|on) (.+))?$/i,
    answer: (turn, project) =>
      project ? startTimer(turn, project) : askForDetails(['what are you working on'], startTimer),
  },
  {
    example: 'Stop the timer',
    pattern: /^stop (?:(?:the|my) )?timer$/i,
    answer: stopTimer,
  },
  {
    example: 'How many hours went into Harbor Street roof?',
    pattern: /^(?:how many hours|who worked|show my hours|how is my team)\b/i,
    answer(turn) {
      const names = getProjectNames(turn)
      // Keeps only the words that resemble a project or customer on their own, so that "how many
      // hours went into" doesn't disturb the search for the name.
      const projectWords = turn.text
        .split(' ')
        .filter(
          (word) => findBySimilarName(names, word, createCustomerNameAppender(turn)).length > 0,
        )
        .join(' ')
      // Direct matches win. Similar names, including those of customers, are tried only if there
      // are none.
      const called = findRowsByName(names, projectWords, String)
      const meant =
        called.length > 0
          ? called
          : findBySimilarName(names, projectWords, createCustomerNameAppender(turn))
      // Without a known project, the phrase after "into" or "worked on" is checked. "Into the
      // warehouse this week?" yields "the warehouse", and the reply says that it has no hours
      // instead of listing everyone's. Dates and workers are excluded, because "worked on Monday"
      // names no project.
      const [, other = ''] = PROJECT_PHRASE.exec(turn.text) ?? []
      if (
        meant.length === 0 &&
        other &&
        !parseDateRange(other) &&
        findWorkerNamesInText(turn, other).length === 0
      )
        return {
          text: `No hours are logged for ${other}.`,
          events: [createOpenPanelEvent(turn, 'time_tracking')],
        }
      // The callback uses the text of the original turn, because the next turn may hold only the
      // user's choice of project, without the period or the worker.
      return (
        performOrAskWhichRow(turn, meant, String, (nextTurn, name) =>
          describeLoggedHours(nextTurn, turn.text, name),
        ) ?? describeLoggedHours(turn, turn.text)
      )
    },
  },
  {
    example: 'Show flagged tasks',
    pattern: /^(?:show|list|which) (?:the |my )?flagged (?:tasks|entries|hours)$/i,
    answer(turn) {
      // Dismissed flags stay in the table, so they have to be filtered out here.
      const openFlags = turn.world
        .use(time)
        .flags.all()
        .filter(({ status }) => status === 'open')
      const rows = openFlags.map(
        (it) => `- **${it.project_name}**, ${it.worker_name}: ${it.flag_reason}`,
      )
      return {
        text:
          rows.length === 0
            ? 'Nothing is flagged.'
            : `These entries are flagged:\n\n${rows.join('\n')}`,
        events: [createOpenPanelEvent(turn, 'time_tracking')],
      }
    },
  },
]
export default skills

/** Matches the project in phrases such as "into the warehouse this week". */
const PROJECT_PHRASE =
  /\b(?:into|work(?:ed)? (?:on|at)) (?!(?:it|this|that)\b)(.+?)(?: (?:this|last|next|since|in|on|today|yesterday)\b.*)?[?.!]*$/i
/**
 * The lookahead leaves the next number in its own part, and splits only where a number and "on" or
 * "for" follow. "The roof and the yard" therefore stays whole. The groups must not capture, or
 * `split` would add their text to the parts.
 */
const NEXT_HOURS = /(?:, and|,| and) (?=\d+(?:[.,]\d+)? (?:hours? )?(?:on|for) )/i

function describeLoggedHours(turn: Turn, question: string, project?: string): Answer {
  // A question such as "How is my team doing" names no period, so it covers the last seven days.
  // For other questions without a period, all entries count.
  const span = parseDateRange(/\bdoing\b/i.test(question) ? 'last 7 days' : question)
  const workers = findWorkerNamesInText(turn, question)
  // "My hours" means the user's own entries, but "my team" doesn't.
  const isOwn = /\b(?:i|my)\b(?! team)/i.test(question)
  const currentUserName = turn.world.use(session).user.name
  const entries = turn.world
    .use(time)
    .all()
    .filter(
      (it) =>
        (!span || overlapsDateSpan(it.work_date, span)) &&
        (!project || it.project_name === project) &&
        (workers.length === 0 || workers.includes(it.worker_name)) &&
        (!isOwn || it.worker_name === currentUserName),
    )
  // For a single person, a list by worker would have just one row, so the hours are split by
  // project instead.
  const groups = sumHoursBy(entries, isOwn || workers.length === 1 ? 'project_name' : 'worker_name')
  const rows = groups.map(
    ([name, hours]) => `- **${name}**: ${roundHoursToTwoDecimals(hours)} hours`,
  )
  const about = project ? ` for ${project}` : ''
  return {
    steps: ['Adding up the hours…'],
    text:
      rows.length === 0
        ? `No hours are logged${about} for that time.`
        : `${roundHoursToTwoDecimals(sumHours(entries))} hours${about}:\n\n${rows.join('\n')}`,
    events: [createOpenPanelEvent(turn, 'time_tracking')],
  }
}

interface HoursEntry {
  /**
   * Kept as the user typed it, possibly with a decimal comma. It is converted when the entry is
   * saved.
   */
  hours: string
  /** The user's description of who has worked on what, for example "Tom on Harbor Street". */
  about: string
  /**
   * Undefined until the project is resolved. `logHours` uses this to find the entries that are
   * still open.
   */
  project?: string
}

/**
 * Logs working hours for one or more projects. If a project is unclear, asks the user first, and
 * saves nothing until all projects are known.
 */
function logHours(turn: Turn, hoursEntries: readonly HoursEntry[], day: string): Answer {
  // Each entry is saved for one worker, so a part that names two people is refused before anything
  // is stored.
  if (hoursEntries.some(({ about }) => findWorkerNamesInText(turn, about).length > 1))
    return { text: 'That’s more than one person. Tell me one at a time.' }
  const open = hoursEntries.find(({ project }) => project === undefined)
  // Resolves one project per round and then calls itself with that entry filled in. With "2 for
  // the roof and 3 for the yard", two rounds pass before both entries are saved together.
  if (open)
    return runActionForNamedProject(turn, open.about, (nextTurn, project) =>
      logHours(
        nextTurn,
        hoursEntries.map((it) => (it === open ? { ...it, project } : it)),
        day,
      ),
    )
  return combineAnswers(hoursEntries.map((work) => recordWorkerHours(turn, work, day)))
}

function recordWorkerHours(
  turn: Turn,
  { hours, about, project = '' }: HoursEntry,
  day: string,
): Answer {
  // A weekday refers to the past, so "Monday" is read as "last Monday".
  const dateRange = parseDateRange(/^(?:today|yesterday)$/i.test(day) ? day : `last ${day}`)
  const [worker] = findWorkerNamesInText(turn, about)
  // Without a mentioned worker, the hours belong to the current user. "1,5" is saved as 1.5.
  const { id, project_name } = turn.world.use(time).add({
    worker_name: worker ?? turn.world.use(session).user.name,
    project_name: project,
    hours: Number(hours.replace(',', '.')),
    work_date: dateRange?.from ?? dateFromNow(0),
  })
  return {
    steps: ['Logging your hours…'],
    text: `${hours} hours${worker ? ` of ${worker}` : ''} are logged for ${project_name}, ${day.toLowerCase()}.`,
    events: [
      createOpenPanelEvent(turn, 'time_tracking'),
      createResourceChangedEvent('time_tracking', id),
    ],
  }
}

const startTimer = (turn: Turn, mentionedProject: string): Answer =>
  runActionForNamedProject(turn, mentionedProject, (nextTurn, project) => {
    const { project_name } = nextTurn.world.use(time).startTimer(project)
    return {
      text: `The timer is running for ${project_name}. Say “stop the timer” when you’re done.`,
      events: [createOpenPanelEvent(nextTurn, 'time_tracking')],
      next: {
        // Accepts "stop it" or "end that" right after the start. Null means that the sentence
        // isn't meant for this follow-up.
        handleCommand: (last, sentence) =>
          /^(?:stop|end) (?:it|that)$/i.test(sentence) ? stopTimer(last) : null,
      },
    }
  })

function stopTimer(turn: Turn): Answer {
  // Renamed to `stop`, because this function is already called `stopTimer`.
  const { getRunningTimer, stopTimer: stop } = turn.world.use(time)
  // Checked first, because `stop` throws a refusal if no timer is running.
  if (!getRunningTimer())
    return { text: 'No timer is running.', events: [createOpenPanelEvent(turn, 'time_tracking')] }
  const { id, hours, project_name } = stop()
  return {
    text: `Timer stopped: ${hours} hours for ${project_name}.`,
    events: [
      createOpenPanelEvent(turn, 'time_tracking'),
      createResourceChangedEvent('time_tracking', id),
    ],
  }
}

/** Returns the names of all projects, and of anything else for which hours were logged. */
const getProjectNames = ({ world }: Turn) => [
  ...new Set([...world.use(time).all(), ...world.use(projects).all()].map((it) => it.project_name)),
]
/**
 * Returns a function that adds the customer's name to a project's name, so that "the Whitfield job"
 * finds it.
 */
const createCustomerNameAppender =
  ({ world }: Turn) =>
  (name: string) =>
    `${name} ${
      world
        .use(projects)
        .all()
        .find((it) => it.project_name === name)?.company_name ?? ''
    }`
/**
 * Returns the names of the workers whose first names a text mentions. Searches the team, and
 * everyone who has logged hours.
 */
const findWorkerNamesInText = ({ world }: Turn, text: string) => {
  const team = world.use(people).getTeam()
  const names = [
    ...world
      .use(time)
      .all()
      .map((it) => it.worker_name),
    ...team.map((it) => it.name),
  ]
  // The set matters: a worker occurs once per entry and again in the team, and `logHours` would
  // take the duplicates for several people. Only the first word of a name is looked up, so
  // "Jonathan" finds "Jonathan Reed".
  return [...new Set(names)].filter((name) => containsWords(text, name.split(' ')[0] ?? name))
}

/**
 * Finds the project that the text mentions, and runs the action for it. An unknown name becomes a
 * new project, unless it is similar to an existing one.
 */
function runActionForNamedProject(
  turn: Turn,
  projectPhrase: string,
  action: (turn: Turn, project: string) => Answer,
): Answer {
  const names = getProjectNames(turn)
  // Remove the worker's name: in "Tom on Harbor Street", only "Harbor Street" is the project.
  const [worker = ''] = findWorkerNamesInText(turn, projectPhrase)
  const projectName = removeAllTimePhrases(projectPhrase)
    .split(' ')
    .filter((word) => !containsWords(worker, word))
    .join(' ')
    .replace(/^(?:on|for|at) /i, '')
  // A phrase counts as several projects only if it matches none as a whole and each part matches
  // one. This way, a project with "and" in its name can still be found.
  const called = findRowsByName(names, projectName, String)
  const parts = projectName.split(/,? and |, /)
  if (
    called.length === 0 &&
    parts.length > 1 &&
    parts.every((part) => findRowsByName(names, part, String).length > 0)
  )
    return { text: 'That’s more than one project. Tell me one at a time.' }
  // The user's own wording comes last, so that a new project can be chosen even if similar ones
  // exist.
  const meant =
    called.length > 0
      ? called
      : [...findBySimilarName(names, projectName, createCustomerNameAppender(turn)), projectName]
  const labelIfNewProject = (name: string) => (names.includes(name) ? name : `${name} (new)`)
  return performOrAskWhichRow(turn, meant, labelIfNewProject, action) ?? action(turn, projectName)
}

/**
 * `Number` guards against hours stored as text, which `+` would join instead of adding.
 */
const sumHours = (entries: readonly TimeEntry[]) =>
  entries.reduce((sum, { hours }) => sum + Number(hours), 0)
const roundHoursToTwoDecimals = (hours: number) => Math.round(hours * 100) / 100

/** Adds up the logged hours of each project or worker. The highest total comes first. */
function sumHoursBy(entries: readonly TimeEntry[], field: 'project_name' | 'worker_name') {
  const sums = new Map<string, number>()
  for (const entry of entries)
    sums.set(entry[field], (sums.get(entry[field]) ?? 0) + Number(entry.hours))
  return [...sums].toSorted(([, a], [, b]) => b - a)
}
