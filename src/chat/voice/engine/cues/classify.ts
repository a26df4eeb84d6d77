import type { ActivityEntry } from '../../../engine/records.ts'
import { CUE_PHRASES, GROUP_KEYS, ONLY_PHRASES, REQUIRED_STATUSES } from './phrases.ts'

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

/** A group of phrases that fits a progress step, and the values to insert into them. */
interface MatchingGroup {
  group: string
  values: Record<string, string>
}

/**
 * Determines what to say about a progress step. For example, "Searching: slate roofs" is spoken with
 * a phrase of the group `searchQuery`, such as "Looking up slate roofs." If no group fits, this is
 * `defaultText`.
 */
export function classifyProgressStatus(entry: ActivityEntry, defaultText: string): ProgressCue {
  const status = entry.status.trim()
  const category = toLowerCaseOrEmpty(entry.category)
  const state = toLowerCaseOrEmpty(entry.state)
  const tool = toLowerCaseOrEmpty(entry.toolName)
  const isAcknowledgement = category === 'acknowledgement' && status !== ''
  const isTechnicalStep = tool === 'web.fetch' || category === 'routing'
  if (isAcknowledgement || isTechnicalStep) return createProgressCueFromText(defaultText)
  if (containsUrl(status)) return buildProgressCue(GROUP_KEYS.information, defaultText)

  const toolResult = category === 'tool' ? matchToolResult(state, status) : null
  const hasToolFailed = category === 'tool' && (state === 'failed' || state === 'blocked')
  if (!toolResult && hasToolFailed) return createProgressCueFromText(status)

  const match =
    toolResult ??
    matchFixedStatus(status) ??
    matchPatterns(OTHER_PATTERNS, status) ??
    matchSummary(status) ??
    matchPlan(status) ??
    matchDefaultText(defaultText)
  if (!match) return createProgressCueFromText(defaultText)
  const { group, values } = match
  return buildProgressCue(group, defaultText, values, getEligibleIndexes(group, status))
}

/**
 * The status of a step, the group of phrases that fits it, and the names of the values that the
 * parentheses match.
 */
type Pattern = readonly [status: RegExp, group: string, ...valueNames: string[]]

function matchPatterns(patterns: readonly Pattern[], status: string): MatchingGroup | null {
  for (const [pattern, group, ...valueNames] of patterns) {
    const match = pattern.exec(status)
    if (!match) continue
    const values = valueNames.map((name, index) => [name, match[index + 1]!])
    return { group, values: Object.fromEntries(values) }
  }
  return null
}

function matchToolResult(state: string, status: string): MatchingGroup | null {
  if (state === 'completed') return matchPatterns(COMPLETED_TOOL_PATTERNS, status)
  if (state === 'failed') return matchPatterns(FAILED_TOOL_PATTERNS, status)
  return null
}

const COMPLETED_TOOL_PATTERNS: readonly Pattern[] = [
  [/^([^]*) done — building the answer…$/, GROUP_KEYS.toolDone, 'tool family'],
  [
    /^([^]+) found ([0-9]+) results? — building the answer…$/,
    GROUP_KEYS.toolResults,
    'tool family',
    'count',
  ],
  [/^([^]*) completed\.$/, GROUP_KEYS.toolStepDone, 'tool activity'],
]

const FAILED_TOOL_PATTERNS: readonly Pattern[] = [
  [/^([^]*) did not complete cleanly\.$/, GROUP_KEYS.toolStepFailed, 'tool activity'],
]

const OTHER_PATTERNS: readonly Pattern[] = [
  [/^Still working on it \([^]*s\)…$/, GROUP_KEYS.longWait],
  [/^Writing it up now \([^]* chunks\)…$/, GROUP_KEYS.writing],
  [/^Searching: ([^]*)$/, GROUP_KEYS.searchQuery, 'query'],
  [/^Querying ([^]*)…$/, GROUP_KEYS.dataTool, 'data tool name'],
]

const GROUPS_BY_STATUS: Record<string, string> = {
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

function matchFixedStatus(status: string): MatchingGroup | null {
  const group = getOwnValue(GROUPS_BY_STATUS, status)
  return group ? { group, values: {} } : null
}

/**
 * Matches a summary such as "So far I’ve run 3 searches, read 5 sources, and made 2 data requests."
 */
function matchSummary(status: string): MatchingGroup | null {
  const [searches = '', sources = '', dataCalls = '', ...otherParts] = status.split(', ')
  const search_count = getCountAfter('So far I’ve run ', searches)
  const source_count = getCountAfter('read ', sources)
  const data_call_count = getCountAfter('and made ', dataCalls)
  if (!search_count || !source_count || !data_call_count || otherParts.length > 0) return null
  return { group: GROUP_KEYS.summary, values: { search_count, source_count, data_call_count } }
}

/** Returns the count that follows an opening: "5" for "read " and "read 5 sources". */
function getCountAfter(opening: string, text: string): string | null {
  const [count = ''] = text.slice(opening.length).split(' ')
  return text.startsWith(opening) && isDigitString(count) ? count : null
}

const isDigitString = (text: string): boolean => /^[0-9]+$/.test(text)

/** Matches a plan, which may contain a topic: "… the most relevant sources for slate roofs and …" */
function matchPlan(status: string): MatchingGroup | null {
  const match = matchPatterns(PLAN_PATTERNS, status)
  return match && { ...match, values: { topic: match.values['topic']?.trim() || 'your question' } }
}

const PLAN_PATTERNS: readonly Pattern[] = [
  [
    /^I’ve got it — I’ll do a focused check of the most relevant current sources(?: for ([^]*)\.$)?/,
    GROUP_KEYS.focusedPlan,
    'topic',
  ],
  [
    /^I’ve got it — I’ll start with the most relevant sources(?: for ([^]*) and widen only if the answer needs it\.$)?/,
    GROUP_KEYS.gradualPlan,
    'topic',
  ],
  [
    /^I’ve got it — I’ll check the main evidence areas(?: for ([^]*) and bring them back as one useful answer\.$)?/,
    GROUP_KEYS.broadPlan,
    'topic',
  ],
]

/** The default text is often the name of an activity, so it tells which phrases fit. */
const GROUPS_BY_DEFAULT_TEXT: Record<string, string> = {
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

function matchDefaultText(defaultText: string): MatchingGroup | null {
  const group = getOwnValue(GROUPS_BY_DEFAULT_TEXT, defaultText)
  return group ? { group, values: {} } : null
}

/** Returns the indexes of the phrases that are true for this status, or undefined if all are. */
function getEligibleIndexes(group: string, status: string): readonly number[] | undefined {
  const phrases = CUE_PHRASES[group]!
  const onlyPhrase = getOwnValue(ONLY_PHRASES, group)
  if (onlyPhrase) return [phrases.indexOf(onlyPhrase)]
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
