import type { ActivityEntry } from '../../../engine/records.ts'
import { GROUPS } from './phrases.ts'

/** What to say about a progress step. */
export interface ProgressCue {
  /** Identifies the spoken message. It is skipped if the previous one had the same key. */
  key: string
  /** One of `GROUPS`, to choose a phrase from. Without a group, `fallback` is spoken. */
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
  return containsUrl(status) ? buildProgressCue(GROUPS.information, defaultText) : null
}

const BUILDING = ' — building the answer…'

function matchToolResult({ category, state, status, defaultText }: Step): ProgressCue | null {
  if (category !== 'tool') return null
  const getStatusWithoutEnding = (ending: string) =>
    status.endsWith(ending) ? status.slice(0, -ending.length) : null
  if (state === 'failed') {
    const activity = getStatusWithoutEnding(' did not complete cleanly.')
    if (activity !== null)
      return buildProgressCue(GROUPS.toolStepFailed, defaultText, { 'tool activity': activity })
  }
  if (state === 'completed') {
    const family = getStatusWithoutEnding(` done${BUILDING}`)
    if (family !== null)
      return buildProgressCue(GROUPS.toolDone, defaultText, { 'tool family': family })
    const found = parseToolAndResultCount(getStatusWithoutEnding(BUILDING) ?? '')
    if (found) return buildProgressCue(GROUPS.toolResults, defaultText, found)
    const activity = getStatusWithoutEnding(' completed.')
    if (activity !== null)
      return buildProgressCue(GROUPS.toolStepDone, defaultText, { 'tool activity': activity })
  }
  return state === 'failed' || state === 'blocked' ? createProgressCueFromText(status) : null
}

/** Reads the tool and the number of results from a text such as "Email search found 12 results". */
function parseToolAndResultCount(text: string): ProgressCue['values'] | null {
  const index = text.lastIndexOf(' found ')
  const words = text.slice(index + ' found '.length).split(' ')
  const [count = '', unit = ''] = words
  if (index < 1 || words.length !== 2 || !isDigitString(count) || !/^results?$/.test(unit))
    return null
  return { 'tool family': text.slice(0, index), count }
}

const BY_STATUS: Record<string, string> = {
  'Working on it…': GROUPS.working,
  'Working on your request…': GROUPS.working,
  'Pulling the pieces together…': GROUPS.combining,
  'Writing it up now…': GROUPS.writing,
  'Still working on it…': GROUPS.longWait,
  'Preparing findings…': GROUPS.preparingFindings,
  'First model’s struggling — switching to backup…': GROUPS.switchingModel,
  'Choosing the right Quorvin workflow…': GROUPS.choosingApproach,
  'Looking this up.': GROUPS.lookingUp,
  'Planning the smallest useful evidence pass.': GROUPS.planningResearch,
  'Reviewing the evidence and deciding what is still needed.': GROUPS.reviewingEvidence,
  'Preparing the answer from the evidence already gathered.': GROUPS.preparingAnswer,
  'This needs a fuller search — continuing with what I have already found.': GROUPS.deeperSearch,
  'This needs a broader search — continuing with what I have already found.': GROUPS.broaderSearch,
}

function matchFixedStatus({ status, defaultText }: Step): ProgressCue | null {
  const hasStatusPrefixAndSuffix = (start: string, end: string) =>
    status.startsWith(start) && status.endsWith(end)
  const group = hasStatusPrefixAndSuffix('Still working on it (', 's)…')
    ? GROUPS.longWait
    : hasStatusPrefixAndSuffix('Writing it up now (', ' chunks)…')
      ? GROUPS.writing
      : getOwnValue(BY_STATUS, status)
  if (!group) return null
  // During a long wait, the other phrases may not be true, such as "Not much longer now."
  const eligibleIndexes = group === GROUPS.longWait ? [0] : undefined
  return buildProgressCue(group, defaultText, {}, eligibleIndexes)
}

function matchSearch({ status, defaultText }: Step): ProgressCue | null {
  const query = /^Searching: ([^]*)$/.exec(status)?.[1]
  return query === undefined ? null : buildProgressCue(GROUPS.searchQuery, defaultText, { query })
}

function matchDataTool({ status, defaultText }: Step): ProgressCue | null {
  const name = /^Querying ([^]*)…$/.exec(status)?.[1]
  return name === undefined
    ? null
    : buildProgressCue(GROUPS.dataTool, defaultText, { 'data tool name': name })
}

/**
 * Matches a summary such as "So far I’ve run 3 searches, read 5 sources, and made 2 data requests."
 */
function matchSummary({ status, defaultText }: Step): ProgressCue | null {
  const start = 'So far I’ve run '
  if (!status.startsWith(start)) return null
  const pieces = status.slice(start.length).split(', ')
  const [searches = '', sources = '', calls = ''] = pieces
  if (pieces.length !== 3 || !sources.startsWith('read ') || !calls.startsWith('and made '))
    return null
  const [search_count, source_count, data_call_count] = [
    searches,
    sources.slice('read '.length),
    calls.slice('and made '.length),
  ].map((text) => text.split(' ')[0]!) as [string, string, string]
  const values = { search_count, source_count, data_call_count }
  if (!Object.values(values).every(isDigitString)) return null
  // Only this phrase also fits a count of 1: "Searches so far: 1. Sources read: …"
  return buildProgressCue(GROUPS.summary, defaultText, values, [2])
}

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
    GROUPS.focusedPlan,
    'I’ve got it — I’ll do a focused check of the most relevant current sources',
    '.',
  ],
  [
    GROUPS.gradualPlan,
    'I’ve got it — I’ll start with the most relevant sources',
    ' and widen only if the answer needs it.',
  ],
  [
    GROUPS.broadPlan,
    'I’ve got it — I’ll check the main evidence areas',
    ' and bring them back as one useful answer.',
  ],
] as const

/** Returns the indexes of the phrases that are true for a step, or undefined if all are. */
type GetEligibleIndexes = (status: string) => readonly number[] | undefined

/** The default text is often the name of an activity, so it tells which phrases fit. */
const BY_DEFAULT_TEXT: Record<
  string,
  readonly [group: string, getEligibleIndexes?: GetEligibleIndexes]
> = {
  'Searching the web…': [GROUPS.searchingWeb],
  'Reviewing the most relevant results…': [GROUPS.readingSearchResults],
  'Checking your email…': [
    GROUPS.email,
    (status) => [
      0,
      1,
      // "I’ve got your latest messages — reading them now."
      ...(status.startsWith('Fetched the newest ') ? [2] : []),
      3,
      // "Checking your inbox for anything that needs your attention."
      ...(/^(Applying your sender rules|Classifying |Summarizing )/.test(status) ? [4] : []),
    ],
  ],
  'Checking your calendar…': [
    GROUPS.calendar,
    // The last phrase is "Looking for a time when you’re free."
    (status) => (/availability/i.test(status) ? undefined : [0, 1, 2, 3]),
  ],
  'Reviewing your documents…': [
    GROUPS.documents,
    // The third phrase is "Going over the documents you shared."
    (status) => (/uploaded|shared/.test(status) ? undefined : [0, 1, 3, 4]),
  ],
  'Reviewing the relevant information…': [GROUPS.information],
  'Checking the relevant sources…': [GROUPS.sources],
  'Giving that some thought.': [GROUPS.thinking],
  'Working on your request…': [GROUPS.working],
}

function matchDefaultText({ status, defaultText }: Step): ProgressCue | null {
  const [group, getEligibleIndexes] = getOwnValue(BY_DEFAULT_TEXT, defaultText) ?? []
  return group ? buildProgressCue(group, defaultText, {}, getEligibleIndexes?.(status)) : null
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

/**
 * Whether the text only consists of digits, such as the "12" in "Email search found 12 results".
 */
const isDigitString = (text: string): boolean => /^[0-9]+$/.test(text)

const toLowerCaseOrEmpty = (text: string | null | undefined) => (text ?? '').toLowerCase()
