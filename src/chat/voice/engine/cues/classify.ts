import type { ActivityEntry } from '../../../engine/records.ts'
import { CUE_PHRASES, GROUP_KEYS, REQUIRED_STATUSES } from './phrases.ts'

/** What to say about a progress step. */
export interface ProgressCue {
  /** Identifies the spoken message. It is skipped if the previous one had the same key. */
  key: string
  /** One of `GROUP_KEYS`, to choose a phrase from. Without a group, `fallback` is spoken. */
  group?: string
  values: Readonly<Record<string, string>>
  /**
   * Indexes of the phrases in `group` that fit this progress step. Defaults to all phrases of the
   * group.
   */
  eligibleIndexes?: readonly number[]
  fallback: string
}

/** The properties of a progress step that determine what the voice says about it. */
interface Step {
  /** The service's text for the step. Most rules match this. */
  status: string
  category: string
  state: string
  tool: string
  /** Text that is spoken if no group of phrases fits the step. */
  defaultText: string
}

/** Determines what to say about a step. If no rule matches, this is `defaultText`. */
export function classifyProgressStatus(entry: ActivityEntry, defaultText: string): ProgressCue {
  const step: Step = {
    status: entry.status.trim(),
    category: toLowerCaseOrEmpty(entry.category),
    state: toLowerCaseOrEmpty(entry.state),
    tool: toLowerCaseOrEmpty(entry.toolName),
    defaultText,
  }
  for (const rule of RULES) {
    const cue = rule(step)
    if (cue) return cue
  }
  return createProgressCueFromText(defaultText)
}

/** Each rule returns what to say about a step, or null to try the next rule. */
const RULES = [
  keepDefaultText,
  matchUrl,
  matchToolResult,
  matchFixedStatus,
  matchSearch,
  matchDataTool,
  matchSummary,
  matchPlan,
  matchDefaultText,
]

function keepDefaultText({ category, status, tool, defaultText }: Step): ProgressCue | null {
  const isAcknowledgement = category === 'acknowledgement' && status !== ''
  const isTechnicalStep = tool === 'web.fetch' || category === 'routing'
  return isAcknowledgement || isTechnicalStep ? createProgressCueFromText(defaultText) : null
}

function matchUrl({ status, defaultText }: Step): ProgressCue | null {
  return containsUrl(status) ? buildProgressCue(GROUP_KEYS.information, defaultText) : null
}

function matchToolResult({ category, state, status, defaultText }: Step): ProgressCue | null {
  if (category !== 'tool') return null
  if (state === 'failed') {
    const activity = /^([^]*) did not complete cleanly\.$/.exec(status)?.[1]
    if (activity !== undefined)
      return buildProgressCue(GROUP_KEYS.toolStepFailed, defaultText, { 'tool activity': activity })
  }
  if (state === 'completed') {
    const family = /^([^]*) done — building the answer…$/.exec(status)?.[1]
    if (family !== undefined)
      return buildProgressCue(GROUP_KEYS.toolDone, defaultText, { 'tool family': family })
    const found = /^([^]+) found ([0-9]+) results? — building the answer…$/.exec(status)
    if (found) {
      const values = { 'tool family': found[1]!, count: found[2]! }
      return buildProgressCue(GROUP_KEYS.toolResults, defaultText, values)
    }
    const activity = /^([^]*) completed\.$/.exec(status)?.[1]
    if (activity !== undefined)
      return buildProgressCue(GROUP_KEYS.toolStepDone, defaultText, { 'tool activity': activity })
  }
  return state === 'failed' || state === 'blocked' ? createProgressCueFromText(status) : null
}

const BY_STATUS: Record<string, string> = {
  'Working on it…': GROUP_KEYS.working,
  'Working on your request…': GROUP_KEYS.working,
  'Pulling the pieces together…': GROUP_KEYS.combining,
  'Writing it up now…': GROUP_KEYS.writing,
  'Still working on it…': GROUP_KEYS.longWait,
  'Preparing findings…': GROUP_KEYS.preparingFindings,
  'First model’s struggling — switching to backup…': GROUP_KEYS.switchingModel,
  'Choosing the right Quorvin workflow…': GROUP_KEYS.choosingApproach,
  'Looking this up.': GROUP_KEYS.lookingUp,
  'Planning the smallest useful evidence pass.': GROUP_KEYS.planningResearch,
  'Reviewing the evidence and deciding what is still needed.': GROUP_KEYS.reviewingEvidence,
  'Preparing the answer from the evidence already gathered.': GROUP_KEYS.preparingAnswer,
  'This needs a fuller search — continuing with what I have already found.':
    GROUP_KEYS.deeperSearch,
  'This needs a broader search — continuing with what I have already found.':
    GROUP_KEYS.broaderSearch,
}

function matchFixedStatus({ status, defaultText }: Step): ProgressCue | null {
  const group = getGroupOfFixedStatus(status)
  if (!group) return null
  // During a long wait, only say "Still working on it…". The other phrases may not be true, such as
  // "Not much longer now."
  const eligibleIndexes = group === GROUP_KEYS.longWait ? [0] : undefined
  return buildProgressCue(group, defaultText, {}, eligibleIndexes)
}

function getGroupOfFixedStatus(status: string): string | undefined {
  if (/^Still working on it \([^]*s\)…$/.test(status)) return GROUP_KEYS.longWait
  if (/^Writing it up now \([^]* chunks\)…$/.test(status)) return GROUP_KEYS.writing
  return getOwnValue(BY_STATUS, status)
}

function matchSearch({ status, defaultText }: Step): ProgressCue | null {
  const query = /^Searching: ([^]*)$/.exec(status)?.[1]
  return query === undefined
    ? null
    : buildProgressCue(GROUP_KEYS.searchQuery, defaultText, { query })
}

function matchDataTool({ status, defaultText }: Step): ProgressCue | null {
  const name = /^Querying ([^]*)…$/.exec(status)?.[1]
  return name === undefined
    ? null
    : buildProgressCue(GROUP_KEYS.dataTool, defaultText, { 'data tool name': name })
}

/**
 * Matches a summary such as "So far I’ve run 3 searches, read 5 sources, and made 2 data requests."
 */
function matchSummary({ status, defaultText }: Step): ProgressCue | null {
  const [searches = '', sources = '', calls = '', ...otherParts] = status.split(', ')
  const search_count = getCountAfter('So far I’ve run ', searches)
  const source_count = getCountAfter('read ', sources)
  const data_call_count = getCountAfter('and made ', calls)
  if (!search_count || !source_count || !data_call_count || otherParts.length > 0) return null
  const values = { search_count, source_count, data_call_count }
  // Of the phrases for a summary, only this one also fits a count of 1: "Searches so far: 1. …"
  return buildProgressCue(GROUP_KEYS.summary, defaultText, values, [2])
}

/** Returns the count that follows an opening: "5" for "read " and "read 5 sources". */
function getCountAfter(opening: string, text: string): string | null {
  const [count = ''] = text.slice(opening.length).split(' ')
  return text.startsWith(opening) && isDigitString(count) ? count : null
}

const isDigitString = (text: string): boolean => /^[0-9]+$/.test(text)

function matchPlan({ status, defaultText }: Step): ProgressCue | null {
  for (const [group, opening, closing] of PLANS) {
    if (!status.startsWith(opening)) continue
    const middle = status.endsWith(closing) ? status.slice(opening.length, -closing.length) : ''
    const topic = middle.startsWith(' for ') ? middle.slice(' for '.length).trim() : ''
    return buildProgressCue(group, defaultText, { topic: topic || 'your question' })
  }
  return null
}

const PLANS = [
  [
    GROUP_KEYS.focusedPlan,
    'I’ve got it — I’ll do a focused check of the most relevant current sources',
    '.',
  ],
  [
    GROUP_KEYS.gradualPlan,
    'I’ve got it — I’ll start with the most relevant sources',
    ' and widen only if the answer needs it.',
  ],
  [
    GROUP_KEYS.broadPlan,
    'I’ve got it — I’ll check the main evidence areas',
    ' and bring them back as one useful answer.',
  ],
] as const

/** The default text is often the name of an activity, so it tells which phrases fit. */
const BY_DEFAULT_TEXT: Record<string, string> = {
  'Searching the web…': GROUP_KEYS.searchingWeb,
  'Reviewing the most relevant results…': GROUP_KEYS.readingSearchResults,
  'Checking your email…': GROUP_KEYS.email,
  'Checking your calendar…': GROUP_KEYS.calendar,
  'Reviewing your documents…': GROUP_KEYS.documents,
  'Reviewing the relevant information…': GROUP_KEYS.information,
  'Checking the relevant sources…': GROUP_KEYS.sources,
  'Giving that some thought.': GROUP_KEYS.thinking,
  'Working on your request…': GROUP_KEYS.working,
}

function matchDefaultText({ status, defaultText }: Step): ProgressCue | null {
  const group = getOwnValue(BY_DEFAULT_TEXT, defaultText)
  return group ? buildProgressCue(group, defaultText, {}, getEligibleIndexes(group, status)) : null
}

/** Returns the indexes of the phrases that are true for this status, or undefined if all are. */
function getEligibleIndexes(group: string, status: string): readonly number[] | undefined {
  const phrases = CUE_PHRASES[group]!
  const indexes = [...phrases.keys()].filter((index) => {
    const requiredStatus = getOwnValue(REQUIRED_STATUSES, phrases[index]!)
    return !requiredStatus || requiredStatus.test(status)
  })
  return indexes.length < phrases.length ? indexes : undefined
}

/**
 * Returns a value from a table. The key comes from the service, so "constructor" must not find an
 * inherited property.
 */
export const getOwnValue = <Value>(
  table: Readonly<Record<string, Value>>,
  key: string,
): Value | undefined => (Object.hasOwn(table, key) ? table[key] : undefined)

export const createProgressCueFromText = (text: string): ProgressCue => ({
  key: text,
  values: {},
  fallback: text,
})

export function buildProgressCue(
  group: string,
  fallback: string,
  values: ProgressCue['values'] = {},
  eligibleIndexes?: readonly number[],
): ProgressCue {
  const key = `${group}:${JSON.stringify(values)}`
  return { key, group, values, fallback, ...(eligibleIndexes && { eligibleIndexes }) }
}

export const containsUrl = (text: string) => /https?:\/\/|www\./.test(text)

const toLowerCaseOrEmpty = (text: string | null | undefined) => (text ?? '').toLowerCase()
