import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed, openPanel, together } from '../../assistant/events.ts'
import { askFirst } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { spanOf } from '../../assistant/spans.ts'
import { isWithin } from '../../assistant/tell.ts'
import { mentions } from '../../assistant/words.ts'
import { dateFromNow } from '../../company/dates.ts'
import session from '../app/session.ts'
import time, { type TimeEntry } from './time.ts'

const skills: Skill[] = [
  {
    example: 'Log 2 hours for Harbor Street roof yesterday',
    pattern:
      /^log (\d+(?:[.,]\d+)?) hours? (?:on|for) (.+?)(?: (?:for )?(?:on )?(today|yesterday|(?:mon|tues|wednes|thurs|fri|satur|sun)day))?$/i,
    // "2 hours for the roof and 3 for the yard" are two.
    answer(turn, hours = '', project = '', day = 'today') {
      const parts = `${hours} for ${project}`.split(NEXT_HOURS).map((part) => {
        const [, count = '', about = ''] = /^(\S+) (?:hours? )?(?:on|for) (.+)$/i.exec(part) ?? []
        return { count, about }
      })
      return parts.some(({ about }) => namedIn(turn, about).length > 1)
        ? { text: ONE_PROJECT }
        : together(parts.map(({ count, about }) => log(turn, count, about, day)))
    },
  },
  {
    example: 'Start the timer for Harbor Street roof',
    pattern: /^start (?:(?:the|a|my) )?timer(?: (?:for|on) (.+))?$/i,
    answer: (turn, project) =>
      project ? start(turn, project) : askFirst(['what are you working on'], start),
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
      const { text, world } = turn
      const span = spanOf(/\bdoing\b/i.test(text) ? 'last 7 days' : text)
      const project = projectsOf(turn).find((name) => mentions(text, shortened(name)))
      const worker = workerIn(turn, text)
      const isOwn = /\b(?:i|my)\b(?! team)/i.test(text)
      const me = world.use(session).user.name
      const entries = world
        .use(time)
        .all()
        .filter(
          (it) =>
            (!span || isWithin(it.work_date, span)) &&
            (!project || it.project_name === project) &&
            (!worker || it.worker_name === worker) &&
            (!isOwn || it.worker_name === me),
        )
      const groups = sumBy(entries, isOwn || worker ? 'project_name' : 'worker_name')
      const rows = groups.map(([name, hours]) => `- **${name}**: ${rounded(hours)} hours`)
      const about = project ? ` for ${project}` : ''
      return {
        steps: ['Adding up the hours…'],
        text:
          rows.length === 0
            ? `No hours are logged${about} in that time.`
            : `${rounded(sumOf(entries))} hours${about}:\n\n${rows.join('\n')}`,
        events: [openPanel(turn, 'time_tracking')],
      }
    },
  },
  {
    example: 'Show flagged tasks',
    pattern: /^(?:show|list|which) (?:the |my )?flagged (?:tasks|entries|hours)$/i,
    answer(turn) {
      const open = turn.world
        .use(time)
        .flags.all()
        .filter(({ status }) => status === 'open')
      const rows = open.map(
        (it) => `- **${it.project_name}**, ${it.worker_name}: ${it.flag_reason}`,
      )
      return {
        text: rows.length === 0 ? 'Nothing is flagged.' : `These stand out:\n\n${rows.join('\n')}`,
        events: [openPanel(turn, 'time_tracking')],
      }
    },
  },
]
export default skills

const NEXT_HOURS = /(?:, and|,| and) (?=\d+(?:[.,]\d+)? (?:hours? )?(?:on|for) )/i
const ONE_PROJECT = 'Those are several projects. Tell me one at a time.'

function log(turn: Turn, hours: string, project: string, day: string): Answer {
  const asked = spanOf(/^(?:today|yesterday)$/i.test(day) ? day : `last ${day}`)
  // "For Tom on Harbor Street".
  const worker = workerIn(turn, project)
  const { id, project_name } = turn.world.use(time).add({
    worker_name: worker ?? turn.world.use(session).user.name,
    project_name: projectOf(turn, project),
    hours: Number(hours.replace(',', '.')),
    work_date: asked?.from ?? dateFromNow(0),
  })
  return {
    steps: ['Writing down your hours…'],
    text: `${hours} hours${worker ? ` of ${worker}` : ''} are logged for ${project_name}, ${day.toLowerCase()}.`,
    events: [openPanel(turn, 'time_tracking'), changed('time_tracking', id)],
  }
}

function start(turn: Turn, project: string): Answer {
  if (namedIn(turn, project).length > 1) return { text: ONE_PROJECT }
  const { project_name } = turn.world.use(time).start(projectOf(turn, project))
  return {
    text: `The timer runs for ${project_name}. Say “stop the timer” when you are done.`,
    events: [openPanel(turn, 'time_tracking')],
    next: {
      told: (later, sentence) =>
        /^(?:stop|end) (?:it|that)$/i.test(sentence) ? stopTimer(later) : null,
    },
  }
}

function stopTimer(turn: Turn): Answer {
  const { running, stop } = turn.world.use(time)
  if (!running())
    return { text: 'No timer is running.', events: [openPanel(turn, 'time_tracking')] }
  const { id, hours, project_name } = stop()
  return {
    text: `It has stopped: ${hours} hours for ${project_name}.`,
    events: [openPanel(turn, 'time_tracking'), changed('time_tracking', id)],
  }
}

const namesIn = ({ world }: Turn, field: 'project_name' | 'worker_name') => [
  ...new Set(
    world
      .use(time)
      .all()
      .map((it) => it[field]),
  ),
]
const projectsOf = (turn: Turn) => namesIn(turn, 'project_name')
const workersOf = (turn: Turn) => namesIn(turn, 'worker_name')
const workerIn = (turn: Turn, text: string) =>
  workersOf(turn).find((name) => mentions(text, name.split(' ')[0] ?? name))

/** "The Harbor Street job" is the Harbor Street roof. */
const shortened = (name: string) => name.split(' ').slice(0, 2).join(' ')

/** Of those that begin alike, the one whose whole name is said, or else the first. */
function namedIn(turn: Turn, words: string): string[] {
  const near = projectsOf(turn).filter((name) => mentions(words, shortened(name)))
  const sorted = near.toSorted((a, b) => Number(mentions(words, b)) - Number(mentions(words, a)))
  return [...new Map(sorted.toReversed().map((name) => [shortened(name), name])).values()]
}

const projectOf = (turn: Turn, words: string) => namedIn(turn, words)[0] ?? words

const sumOf = (entries: readonly TimeEntry[]) =>
  entries.reduce((sum, { hours }) => sum + Number(hours), 0)
const rounded = (hours: number) => Math.round(hours * 100) / 100

/** The most first. */
function sumBy(entries: readonly TimeEntry[], field: 'project_name' | 'worker_name') {
  const sums = new Map<string, number>()
  for (const entry of entries)
    sums.set(entry[field], (sums.get(entry[field]) ?? 0) + Number(entry.hours))
  return [...sums].toSorted(([, a], [, b]) => b - a)
}
