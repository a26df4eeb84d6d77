/*
 * Builds the topics through which the assistant answers questions about external services and
 * proposes changes to them. The records and views of each service in `SOURCES` determine its kinds
 * of records, and each kind becomes a topic with its own pattern, states, entries and actions.
 * Patterns, states and actions are derived from the sample records once, when the module loads,
 * whereas entries are read from the workspace of the given world on each call. New records and
 * changes to existing ones all go through `proposeIntegrationAction`, which prepares the action
 * and approves it only after the user agrees.
 */
import { formatDate } from '../../../src/lib/time.ts'
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createOpenPanelEvent } from '../../assistant/events.ts'
import { askForDetails, addYesNoQuestion } from '../../assistant/next.ts'
import { parseDateRangeOrAge, type Span } from '../../assistant/spans.ts'
import type { Act, Entry, Topic } from '../../assistant/topics.ts'
import { containsWords } from '../../assistant/words.ts'
import { formatDateAndTime, dateFromNow } from '../../company/dates.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import integrations from '../integrations/integrations.ts'
import { SERVICES } from '../integrations/sample.ts'
import { SOURCES, type OutsideRecord, type OutsideSource } from './sample.ts'
import workspaces, { describeSyncedData, type ActionRequest } from './workspaces.ts'

/**
 * Views of external services that list the same kind of records as another view. For example,
 * "recent" lists files.
 */
const SAME_KIND: Record<string, string> = {
  recent: 'files',
  shared: 'files',
  board: 'issues',
  mine: 'issues',
}

/**
 * Returns the kind of records that a view of an external service lists: "messages" for
 * "messages:jobs", and "files" for "recent".
 */
const getRecordKindInView = (viewKey: string) => {
  // Cuts everything from the first colon, so “board:4” becomes “board”, which `SAME_KIND` then
  // turns into “issues”.
  const view = viewKey.replace(/:.*/, '')
  return SAME_KIND[view] ?? view
}

/**
 * Returns the kinds of records that an external service has, the most frequent one first. The
 * assistant assumes the first kind if a sentence names only the service.
 */
function getRecordKindsByFrequency({ views, records }: OutsideSource): string[] {
  const countRecordsOfKind = (kind: string) =>
    records.filter((it) => getRecordKindInView(it.in) === kind).length
  // Views are included so that a service without any records, such as `teams`, still gets a topic.
  // The set merges views of the same kind: the Jira views “issues”, “mine” and “board:4” yield
  // just “issues”.
  const kinds = new Set([...records.map((it) => it.in), ...views].map(getRecordKindInView))
  // Slack has three messages and two channels, so “messages” comes first although its only view is
  // “channels”. Kinds with equal counts keep their order from the set, where those found in
  // records precede those found only in views.
  return [...kinds].toSorted((a, b) => countRecordsOfKind(b) - countRecordsOfKind(a))
}

/**
 * Only the displayed name of a topic uses these words. The pattern, the entries and the actions
 * keep the kind itself.
 */
const KIND_NAMES: Record<string, string> = { leave: 'absences' }

/** Phrases that refer to the records of an external service without naming it. */
const OTHER_WORDS: Record<string, string[]> = {
  'slack messages': ['mentioned me'],
  'google_drive files': ['my Drive', 'our Drive'],
  'zoho_people leave': [
    'on leave',
    'is off',
    'who’s off',
    'request leave',
    'request time off',
    'leave requests',
    'time-off requests',
    '’s leave',
    'approve the request of',
    'decline the request of',
  ],
  'jira issues': ['create an issue'],
  'github repositories': ['committed', 'commits'],
  'github issues': ['pull request', 'pull requests', 'open an issue', 'summarize issue'],
}

/**
 * Returns a pattern for a kind of records. It also matches the singular, such as "repository" for
 * "repositories". For "files", it also matches folders, and for "leave" also time off.
 */
const getSingularOrPluralPattern = (kind: string) =>
  kind
    .replace(/ies$/, '(?:y|ies)')
    .replace(/s$/, 's?')
    .replace(/^files\?$/, '(?:files?|folders?)')
    .replace(/^leave$/, '(?:leave|time off)')

function createIntegrationTopic(provider: string, source: OutsideSource, kind: string): Topic {
  // Two keys are in play: `key` finds the service in the catalog and its connection, while
  // `provider` finds its workspace and panel. They differ for `teams`, whose catalog key is
  // “microsoft_teams”, so one can’t replace the other.
  const key = source.integration ?? provider
  const serviceName = SERVICES.find(([other]) => other === key)?.[1].name ?? provider
  // "Monday" alone is a day of the week, not the service.
  const name = serviceName === 'Monday' ? 'Monday.com' : serviceName
  // Used to derive statuses, folders, lists and the scope of new records. What the assistant
  // reports about records comes from `getRecordEntries` instead.
  const records = source.records.filter((it) => getRecordKindInView(it.in) === kind)
  return {
    called: name.toLowerCase().endsWith(kind) ? name : `${name} ${KIND_NAMES[kind] ?? kind}`,
    pattern: new RegExp(`\\b${getSingularOrPluralPattern(kind)}\\b`, 'i'),
    from: [name, `${provider} workspace`, ...(OTHER_WORDS[`${provider} ${kind}`] ?? [])],
    isOutside: true,
    states: [
      ...getUniqueStatuses(records).filter((it) => !/^(?:open|active)$/i.test(it)),
      ...STATES,
    ],
    panel: `${provider}_workspace`,
    entries: (world) => getRecordEntries(world, provider, kind),
    missing(world) {
      const { isConnected, getService } = world.use(integrations)
      return isConnected(key)
        ? null
        : (getService(key).connection_error ?? `${name} isn’t connected.`)
    },
    // Takes the time from the first view in the workspace’s map, so all topics of a service report
    // the same time, whatever their kind.
    asOf(world) {
      const [first] = world.use(workspaces).getWorkspace(provider).views.values()
      return `Last updated ${formatDateAndTime(first?.syncedAt ?? '')}. ${describeSyncedData(source)}`
    },
    acts: createRecordActions(provider, kind, records),
    make(turn, words, { sentence, span }) {
      // Leave needs dates rather than a title. Dates already recognized in the sentence take
      // precedence over those parsed from the words.
      if (kind === 'leave')
        return proposeLeaveRequest(turn, provider, span ?? parseDateRangeOrAge(words))
      // Removes the name of the service and whatever follows it from the title: “Print the flyers
      // in Trello today” becomes “Print the flyers”.
      const title = words.replace(new RegExp(`,? (?:in|on|to) ${name}.*`, 'i'), '')
      const list = findListForNewCard(source, records, sentence)
      const place = list ? `, in “${list.name}”` : ''
      const what = `I can add this to the ${name} ${kind}${place}: **${title}**`
      // A new record goes where the first sample record of its kind is, so a Trello card gets the
      // scope “cards:crew”. A kind without records uses its own name as the scope.
      return proposeIntegrationAction(turn, provider, what, {
        action: containsWords(sentence, 'folder') ? 'folder' : 'create',
        scope: records[0]?.in ?? kind,
        arguments: { name: title, ...(list && { list_id: list.id }) },
      })
    },
  }
}

/**
 * Returns the list to which a new card is added: the one that the sentence names, or else the first
 * one.
 */
function findListForNewCard(
  { facts }: OutsideSource,
  records: readonly OutsideRecord[],
  sentence: string,
) {
  const boardLists = (facts?.['groups'] ?? []) as { id: string; name: string }[]
  // A service can have groups that don’t apply to this kind. Monday.com has the group “This week”,
  // but its items have no `list_id`, so no list is proposed for them.
  if (!records.some((it) => it['list_id'])) return undefined
  // Unless the sentence names “Doing” or “Done”, a new Trello card goes to “Next”.
  return boardLists.find(({ name }) => containsWords(sentence, name)) ?? boardLists[0]
}

/**
 * Calls itself with the user’s reply if the dates are missing, so a reply without recognizable
 * dates leads to the same question again. The action is only prepared once there is a span.
 */
function proposeLeaveRequest(turn: Turn, provider: string, span: Span | null): Answer {
  if (!span)
    return askForDetails(['which days would you like off'], (nextTurn, words) =>
      proposeLeaveRequest(nextTurn, provider, parseDateRangeOrAge(words)),
    )
  const { from, to } = span
  const { name } = turn.world.use(session).user
  return proposeIntegrationAction(
    turn,
    provider,
    `I can request leave for ${name} ${from === to ? `on ${formatDate(from)}` : `from ${formatDate(from)} to ${formatDate(to)}`}.`,
    {
      action: 'create',
      scope: 'leave',
      arguments: { name, status_name: 'Pending', from_date: from, to_date: to },
    },
  )
}

/**
 * States that `toRecordEntry` assigns in addition to the record’s own status. Because “open” and
 * “active” are listed here, `createIntegrationTopic` leaves them out of the statuses that it
 * collects, which avoids duplicates.
 */
const STATES = ['open', 'active', 'waiting', 'overdue', 'assigned to me']
/**
 * Any other status, or none at all, counts as open. “Approved” and “Declined” belong here because
 * a decided leave request would otherwise become overdue as soon as its first day has passed.
 */
const CLOSED = /^(?:done|completed|closed|approved|declined)$/i

/**
 * The order of the names is the order of preference. Values that aren’t text are skipped, such as
 * the `assignee` of null in the sample people.
 */
const getFirstTextFieldValue = (record: OutsideRecord, ...names: string[]) =>
  names.map((name) => record[name]).find((it) => typeof it === 'string')
const getRecordStatus = (record: OutsideRecord) => getFirstTextFieldValue(record, 'status')
const getUniqueStatuses = (records: readonly OutsideRecord[]) => [
  ...new Set(records.flatMap((it) => getRecordStatus(it) ?? [])),
]

/**
 * Returns the records of one kind from an external service. They come from the views that were
 * saved here. If a view was never saved, its records are read from the service.
 */
function getRecordEntries(world: World, provider: string, kind: string): Entry[] {
  const { source, views, findRecords } = world.use(workspaces).getWorkspace(provider)
  // Collects each distinct place that holds this kind. For files in Google Drive, these include
  // “files”, “files:photos” and “recent”, so the contents of folders are found too.
  const scopes = new Set(
    source.records.map((it) => it.in).filter((it) => getRecordKindInView(it) === kind),
  )
  const records = [...scopes].flatMap((scope) => views.get(scope)?.records ?? findRecords(scope))
  const currentUserName = world.use(session).user.name
  // The same record can be in several views, such as “north-side” in both “files:harbor-street”
  // and “recent”. Keying by id keeps one entry: it stays at the position of the first, with the
  // values of the last.
  const entries = [
    ...new Map(records.map((it) => [it.id, toRecordEntry(it, currentUserName)])).values(),
  ]
  // Moves overdue entries to the front and otherwise keeps the order.
  return [...entries.filter(isOverdueEntry), ...entries.filter((it) => !isOverdueEntry(it))]
}

const isOverdueEntry = ({ is = [] }: Entry) => is.includes('overdue')

function toRecordEntry(record: OutsideRecord, currentUserName: string): Entry {
  const status = getRecordStatus(record)
  // Leave requests have no `due_at`, so their first day serves as the due date.
  const due = getFirstTextFieldValue(record, 'due_at', 'from_date')
  const person = getFirstTextFieldValue(record, 'assignee', 'owner')
  const description = record.details?.['description']
  const isOpen = !CLOSED.test(status ?? '')
  // Compares only the date, without the time of day, so something due earlier today isn’t overdue
  // yet.
  const isOverdue = isOpen && due !== undefined && due.slice(0, 10) < dateFromNow(0)
  // An open task that was due yesterday and is assigned to the current user is “overdue”, “Open”,
  // “open”, “active” and “assigned to me”. States that don’t apply leave false or undefined in
  // `is`. The hint in `next` depends on `due_at` alone, because marking as done makes no sense for
  // leave, which only has `from_date`.
  return {
    id: record.id,
    title: record.name ?? record.id,
    is: [
      isOverdue && 'overdue',
      status,
      ...(isOpen ? ['open', 'active'] : []),
      status === 'Pending' && 'waiting',
      person === currentUserName && 'assigned to me',
    ],
    on: due ?? getFirstTextFieldValue(record, 'created_at'),
    changed: getFirstTextFieldValue(record, 'updated_at', 'created_at'),
    about: [
      getFirstTextFieldValue(record, 'number'),
      getFirstTextFieldValue(record, 'project'),
      getFirstTextFieldValue(record, 'email'),
    ],
    facts: {
      By: person,
      Phone: getFirstTextFieldValue(record, 'phone'),
      Workflow: getFirstTextFieldValue(record, 'workflow'),
      Size: getFirstTextFieldValue(record, 'size_formatted'),
    },
    next:
      isOpen && getFirstTextFieldValue(record, 'due_at')
        ? 'You can say “mark it as done” or “add this comment: …”. I’ll show you the change first.'
        : null,
    text: typeof description === 'string' ? description : null,
  }
}

/**
 * Describes a change in an external service and asks the user to confirm it. Nothing is changed
 * before that.
 */
export function proposeIntegrationAction(
  turn: Turn,
  provider: string,
  description: string,
  request: ActionRequest,
): Answer {
  const { prepareAction, approveOrReject, getWorkspace, refresh } = turn.world.use(workspaces)
  // Prepared before the question is asked, so that the user’s “yes” approves exactly the action
  // that was described. The callback below is the only place here that approves it.
  const action = prepareAction(provider, request)
  const answer = {
    text: description,
    events: [createOpenPanelEvent(turn, `${provider}_workspace`)],
  }
  return addYesNoQuestion(answer, 'Should I do that?', () => {
    // Approval has to precede the refresh, or else the views would be loaded without the change.
    // All views are refreshed because one record can be in several of them.
    approveOrReject(action, true)
    const openedWorkspace = getWorkspace(provider)
    for (const view of openedWorkspace.views.values()) refresh(openedWorkspace, view)
    return { text: 'Done. I’m refreshing the saved records.' }
  })
}

/** Kinds of records that can be completed. Files, people and places can't. */
const WORK = ['tasks', 'cards', 'items', 'jobs', 'issues', 'deals']

function createRecordActions(
  provider: string,
  kind: string,
  records: readonly OutsideRecord[],
): Act[] {
  const statuses = getUniqueStatuses(records)
  const proposeEntryChange = (
    turn: Turn,
    { id, title }: Entry,
    description: string,
    action: string,
    fields: object,
  ) =>
    proposeIntegrationAction(turn, provider, `**${title}** ${description}`, {
      action,
      scope: '',
      arguments: { record_id: id, ...fields },
    })
  const always: Act[] = [
    {
      pattern: /\b(?:comment|update|note)\b.*?: ./i,
      answer(turn, entry, { sentence }) {
        // The pattern requires a colon, a space and some text, so there is always a comment to cut
        // out: “Add this comment: bring the chute” gives “bring the chute”.
        const comment = sentence.slice(sentence.lastIndexOf(': ') + 2)
        return proposeEntryChange(
          turn,
          entry,
          `would get this comment:\n\n> ${comment}`,
          'comment',
          {
            comment,
          },
        )
      },
    },
    {
      pattern: /\brename\b/i,
      answer(turn, entry, { sentence }) {
        // Serves both paths: it’s called directly if the sentence contains the new name, and
        // otherwise with the user’s reply to the question.
        const proposeRename = (nextTurn: Turn, name: string) =>
          proposeEntryChange(nextTurn, entry, `would be renamed to “${name}”.`, 'rename', {
            new_name: name,
          })
        // Leaves out a final period: “Rename it to Roof plan.” gives “Roof plan”.
        const name = / to (.+?)\.?$/.exec(sentence)?.[1]
        return name
          ? proposeRename(turn, name)
          : askForDetails(['what should the new name be'], proposeRename)
      },
    },
  ]
  // “Complete”, “finish” and “close” count only at the start of a sentence, so “When does it
  // close?” isn’t taken as a request.
  const forWork: Act[] = [
    {
      pattern: /\bmark\b.*\b(?:completed?|done)\b|^(?:complete|finish|close)\b/i,
      answer: (turn, entry) =>
        proposeEntryChange(turn, entry, 'would be marked as completed.', 'complete', {}),
    },
    {
      pattern: /\b(?:move|change|set|update|schedule)\b.*\b(?:to|stage|status|job)\b/i,
      answer(turn, entry, { sentence }) {
        const findMentionedStatus = (words = '') => statuses.find((it) => containsWords(words, it))
        const proposeStatusChange = (nextTurn: Turn, words: string) => {
          // Prefers the spelling of a known status. A reply that contains none is used as it is,
          // so the user can name a status that no sample record has.
          const status = findMentionedStatus(words) ?? words
          return proposeEntryChange(nextTurn, entry, `would move to “${status}”.`, 'status', {
            new_status: status,
          })
        }
        // Searches only after “ to ”, so “Change it from Sold to Completed” finds “Completed” and
        // not “Sold”. If no known status follows, the user is asked.
        const newStatus = findMentionedStatus(/ to (.+)$/.exec(sentence)?.[1])
        return newStatus
          ? proposeStatusChange(turn, newStatus)
          : askForDetails(
              [`what should the new status be (${statuses.join(', ')})`],
              proposeStatusChange,
            )
      },
    },
  ]
  const forFiles: Act[] = [
    {
      pattern: /\bmove\b.* to\b/i,
      answer(turn, entry, { sentence }) {
        // Starts at the last “ to ”, because the name of the file can contain that word too: “Move
        // Letter to Joan to Contracts” leaves “ to Contracts”.
        const place = sentence.slice(sentence.lastIndexOf(' to '))
        const folder = records.find((it) => it['folder'] && containsWords(place, it.name ?? ''))
        if (!folder) return null
        const what = `would move to the folder “${folder.name}”.`
        return proposeEntryChange(turn, entry, what, 'move', { destination_id: folder.id })
      },
    },
  ]
  const forLeave: Act[] = [
    {
      pattern: /\b(?:approve|decline)\b/i,
      answer(turn, entry, { sentence }) {
        // The pattern admits just these two verbs, so a sentence without “approve” means
        // “decline”.
        const new_status = containsWords(sentence, 'approve') ? 'Approved' : 'Declined'
        const what = `has asked for leave. The request would be ${new_status.toLowerCase()}.`
        return proposeEntryChange(turn, entry, what, 'status', { new_status })
      },
    },
  ]
  // Kinds without actions of their own, such as contacts, get only the comment and rename actions.
  const own = WORK.includes(kind) ? forWork : { files: forFiles, leave: forLeave }[kind]
  return [...always, ...(own ?? [])]
}

/**
 * Topics that the assistant can answer questions about: one for each kind of record of an external
 * service, for example "Trello cards".
 */
export const topics: readonly Topic[] = Object.entries(SOURCES).flatMap(([provider, source]) =>
  getRecordKindsByFrequency(source).map((kind) => createIntegrationTopic(provider, source, kind)),
)
