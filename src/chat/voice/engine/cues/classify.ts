import type { ActivityEntry } from '../../../engine/records.ts'

/** What to say about a progress step. */
export interface ProgressCue {
  /** Identifies the spoken message. It is skipped if the previous one had the same key. */
  key: string
  /** The group of phrases to choose from. Without one, `fallback` is spoken. */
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
  fallback: string
}

/** Returns what to say about a step, or null to try the next rule. */
type Rule = (step: Step) => ProgressCue | null

/** Determines what to say about a step. `fallback` is used if no rule matches. */
export function classifyProgressStatus(entry: ActivityEntry, fallback: string): ProgressCue {
  const step: Step = {
    status: entry.status.trim(),
    category: toLowerCaseOrEmpty(entry.category),
    state: toLowerCaseOrEmpty(entry.state),
    tool: toLowerCaseOrEmpty(entry.toolName),
    fallback,
  }
  for (const rule of RULES) {
    const cue = rule(step)
    if (cue) return cue
  }
  return createProgressCueFromText(fallback)
}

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

const getUnchangedTextCue: Rule = ({ category, status, tool, fallback }) =>
  (category === 'acknowledgement' && status) || tool === 'web.fetch' || category === 'routing'
    ? createProgressCueFromText(fallback)
    : null

const matchUrl: Rule = ({ status, fallback }) =>
  containsUrl(status) ? buildProgressCue('V14', fallback) : null

const BUILDING = ' — building the answer…'

const matchToolResult: Rule = ({ category, state, status, fallback }) => {
  if (category !== 'tool') return null
  const getStatusWithoutEnding = (ending: string) =>
    status.endsWith(ending) ? status.slice(0, -ending.length) : null
  if (state === 'failed') {
    const activity = getStatusWithoutEnding(' did not complete cleanly.')
    if (activity !== null) return buildProgressCue('V29', fallback, { 'tool activity': activity })
  }
  if (state === 'completed') {
    const family = getStatusWithoutEnding(` done${BUILDING}`)
    if (family !== null) return buildProgressCue('V26', fallback, { 'tool family': family })
    const found = parseToolAndResultCount(getStatusWithoutEnding(BUILDING) ?? '')
    if (found) return buildProgressCue('V27', fallback, found)
    const activity = getStatusWithoutEnding(' completed.')
    if (activity !== null) return buildProgressCue('V28', fallback, { 'tool activity': activity })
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
  'Working on it…': 'V17',
  'Working on your request…': 'V17',
  'Pulling the pieces together…': 'V18',
  'Writing it up now…': 'V19',
  'Still working on it…': 'V20',
  'Preparing findings…': 'V23',
  'First model’s struggling — switching to backup…': 'V24',
  'Choosing the right Quorvin workflow…': 'V25',
  'Looking this up.': 'V30',
  'Planning the smallest useful evidence pass.': 'V31',
  'Reviewing the evidence and deciding what is still needed.': 'V32',
  'Preparing the answer from the evidence already gathered.': 'V33',
  'This needs a fuller search — continuing with what I have already found.': 'V37',
  'This needs a broader search — continuing with what I have already found.': 'V38',
}

const matchFixedStatus: Rule = ({ status, fallback }) => {
  const hasStatusPrefixAndSuffix = (start: string, end: string) =>
    status.startsWith(start) && status.endsWith(end)
  const group = hasStatusPrefixAndSuffix('Still working on it (', 's)…')
    ? 'V20'
    : hasStatusPrefixAndSuffix('Writing it up now (', ' chunks)…')
      ? 'V19'
      : getOwnValue(BY_STATUS, status)
  return group ? buildProgressCue(group, fallback, {}, group === 'V20' ? [0] : undefined) : null
}

const matchSearch: Rule = ({ status, fallback }) => {
  const query = /^Searching: ([^]*)$/.exec(status)?.[1]
  return query === undefined ? null : buildProgressCue('V34', fallback, { query })
}

const matchDataTool: Rule = ({ status, fallback }) => {
  const name = /^Querying ([^]*)…$/.exec(status)?.[1]
  return name === undefined ? null : buildProgressCue('V35', fallback, { 'data tool name': name })
}

/**
 * Matches a summary such as "So far I’ve run 3 searches, read 5 sources, and made 2 data requests."
 */
const matchSummary: Rule = ({ status, fallback }) => {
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
  return Object.values(values).every(isDigitString)
    ? buildProgressCue('V36', fallback, values, [2])
    : null
}

const matchPlan: Rule = ({ status, fallback }) => {
  for (const [group, opening, closing] of PLANS) {
    if (!status.startsWith(opening)) continue
    const middle = status.endsWith(closing) ? status.slice(opening.length, -closing.length) : ''
    const topic = middle.startsWith(' for ') ? middle.slice(' for '.length).trim() : ''
    return buildProgressCue(group, fallback, { topic: topic || 'your question' })
  }
  return null
}

const PLANS = [
  ['V39', 'I’ve got it — I’ll do a focused check of the most relevant current sources', '.'],
  [
    'V40',
    'I’ve got it — I’ll start with the most relevant sources',
    ' and widen only if the answer needs it.',
  ],
  [
    'V41',
    'I’ve got it — I’ll check the main evidence areas',
    ' and bring them back as one useful answer.',
  ],
] as const

type Eligible = (status: string) => readonly number[] | undefined

const BY_FALLBACK: Record<string, readonly [group: string, eligible?: Eligible]> = {
  'Searching the web…': ['V09'],
  'Reviewing the most relevant results…': ['V10'],
  'Checking your email…': [
    'V11',
    (status) => [
      0,
      1,
      ...(status.startsWith('Fetched the newest ') ? [2] : []),
      3,
      ...(/^(Applying your sender rules|Classifying |Summarizing )/.test(status) ? [4] : []),
    ],
  ],
  'Checking your calendar…': [
    'V12',
    (status) => (/availability/i.test(status) ? undefined : [0, 1, 2, 3]),
  ],
  'Reviewing your documents…': [
    'V13',
    (status) => (/uploaded|shared/.test(status) ? undefined : [0, 1, 3, 4]),
  ],
  'Reviewing the relevant information…': ['V14'],
  'Checking the relevant sources…': ['V15'],
  'Giving that some thought.': ['V16'],
  'Working on your request…': ['V17'],
}

const matchFallback: Rule = ({ status, fallback }) => {
  const [group, eligible] = getOwnValue(BY_FALLBACK, fallback) ?? []
  return group ? buildProgressCue(group, fallback, {}, eligible?.(status)) : null
}

/**
 * Returns a value from a table. The key comes from the service, so "constructor" must not find an
 * inherited property.
 */
export const getOwnValue = <Value>(
  table: Readonly<Record<string, Value>>,
  key: string,
): Value | undefined => (Object.hasOwn(table, key) ? table[key] : undefined)

const RULES: readonly Rule[] = [
  getUnchangedTextCue,
  matchUrl,
  matchToolResult,
  matchFixedStatus,
  matchSearch,
  matchDataTool,
  matchSummary,
  matchPlan,
  matchFallback,
]
