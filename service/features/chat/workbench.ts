/*
 * Builds the workbench of a conversation from its messages and files on each request, and stores
 * only what the user adds: groups, the active group, the group of each entry, and marks for
 * applied entries. GET filters and pages the entries, and POST changes the stored state. Both get
 * that state from `getOrCreateWorkbench`. Since the entries are rebuilt each time, a map from
 * their content to a number gives them lasting IDs, to which groups and marks refer.
 */
import type { MessageSource } from '../../../src/chat/engine/records.ts'
import type { Activity } from '../../assistant/activity.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import files, { type StoredFile } from '../files/files.ts'
import conversations, { type StoredMessage } from './conversations.ts'

interface Group {
  id: string
  title: string
  /**
   * Raised when the group is renamed. Renaming and selecting must send the current value.
   */
  revision: number
}

/** How the user has grouped and marked the workbench entries of one conversation. */
interface WorkbenchState {
  groups: Group[]
  /**
   * Null until the first group is created.
   */
  activeId: string | null
  /**
   * Maps entry IDs to group IDs. An entry outside of all groups is absent, not mapped to null.
   */
  groupOf: Map<number, string>
  /**
   * Maps entry IDs to a note that says who applied the entry.
   */
  applied: Map<number, string>
}

interface Entry {
  id: number
  kind: string
  relation: string
  source_id: string
  title: string
  status: string
  created_at: string
  thread_id: number
  /**
   * ID of the group that the entry is in. Requests and responses call a group a context.
   */
  context_id: string | null
  /**
   * Lets entries carry fields of their kind, such as `url` for web pages or `sequence` for steps.
   */
  [field: string]: unknown
}

const PAGE_SIZE = 12

/**
 * Endpoints for the workbench, which lists the work in a conversation: steps, results, and files
 * that were used.
 */
export default function workbench(world: World) {
  const { threads, getReadableThread, getMessages } = world.use(conversations)
  const storedFiles = world.use(files)
  const desks = new Map<number, WorkbenchState>()
  // Shared by all conversations, which is why the keys begin with the conversation's ID.
  const ids = new Map<string, number>()

  const getOrCreateWorkbench = (threadId: number): WorkbenchState => {
    const existing = desks.get(threadId)
    if (existing) return existing
    const desk = { groups: [], activeId: null, groupOf: new Map(), applied: new Map() }
    desks.set(threadId, desk)
    return desk
  }
  const getOrCreateEntryId = (key: string): number => {
    const id = ids.get(key) ?? world.nextId()
    ids.set(key, id)
    return id
  }

  /**
   * Returns the workbench entries of a conversation, newest first: the steps of the assistant's
   * answers, the web pages that they used, and the files that were created.
   */
  const getWorkbenchEntries = (threadId: number): Entry[] => {
    const desk = getOrCreateWorkbench(threadId)
    const answers = getMessages(threadId).filter(({ role }) => role === 'assistant')
    // Only conversations whose title is in `SAMPLES` have files made this way. The others get an
    // empty list.
    const { made = [] } = SAMPLES[threads.get(threadId).title] ?? {}
    // The sample files are added after everything from the messages, so the reversal at the end
    // puts them at the top.
    return answers
      .flatMap((message) => [
        ...getStepEntries(message),
        ...getWebSourcesOfMessage(message),
        ...getLinkedFileEntries(message),
      ])
      .concat(
        made.flatMap((name) =>
          findFilesByName([name]).map((file, version) =>
            toOutputFileEntry(file, file.created_at, version + 1),
          ),
        ),
      )
      .map((entry) => {
        // The steps of one answer have the same `source_id`, so it takes the title to tell them
        // apart. An entry whose title changes gets a new ID and thereby loses its group and its
        // mark.
        const id = getOrCreateEntryId(`${threadId} ${entry.kind} ${entry.source_id} ${entry.title}`)
        return {
          ...entry,
          id,
          key: `record-${id}`,
          thread_id: threadId,
          context_id: desk.groupOf.get(id) ?? null,
          ...(desk.applied.has(id) && { applied: desk.applied.get(id) }),
        }
      })
      .toReversed()
  }
  // Finds files through the links in the text: "/api/files/17/download" yields the ID "17". Links
  // to files that aren't found are skipped.
  const getLinkedFileEntries = ({ message, created_at }: StoredMessage) =>
    [...message.matchAll(/\/api\/files\/(\d+)\//g)].flatMap(([, id]) => {
      const file = storedFiles.find(id)
      return file ? toOutputFileEntry(file, created_at) : []
    })
  // Several files can have the same name, and all of them are returned. `getWorkbenchEntries`
  // numbers them in this order, so two files called "price-list.xlsx" become revisions 1 and 2.
  const findFilesByName = (names: readonly string[]) =>
    storedFiles.all().filter(({ content }) => names.includes(content.name))

  /** Returns files and memories that were available in a conversation, but aren't results of it. */
  const getSourcesAvailableInThread = (threadId: number) => {
    const sample = SAMPLES[threads.get(threadId).title]
    if (!sample) return []
    return [
      MEMORY,
      ...findFilesByName(sample.used).map((file) => ({
        ...toFileEntry(file),
        relation: 'available',
        status: 'In this conversation',
        created_at: file.created_at,
      })),
    ].map((entry) => ({ ...entry, key: `history-${entry.source_id}`, historical: true }))
  }

  world.on('GET /api/workbench', ({ query }) => {
    const threadId = getReadableThread(query.get('thread_id')).id
    const { groups, activeId } = getOrCreateWorkbench(threadId)
    const requestedContextId = query.get('context_id')
    // An explicitly requested group goes before the active one. If there is neither, nothing
    // matches and the result is null.
    const selected = groups.find(({ id }) => id === (requestedContextId ?? activeId)) ?? null
    // Only a group that was asked for can be missing. Having no active group is a normal state.
    if (requestedContextId && !selected)
      throw refuse(404, { message: 'This work group no longer exists.' })
    // Filters by the requested group, not by the active one. Without a `context_id`, the entries
    // of all groups are listed.
    const all = getWorkbenchEntries(threadId).filter(
      (entry) => !requestedContextId || entry.context_id === requestedContextId,
    )
    // A missing or unreadable cursor counts as 0. With 30 entries the pages start at 0, 12 and 24,
    // and the last one has null as its next cursor, because 30 isn't more than 36.
    const from = Number(query.get('cursor')) || 0
    const history = getSourcesAvailableInThread(threadId)
    // True exactly for the conversations in `SAMPLES`, since their history contains at least
    // `MEMORY`.
    const hasPlans = history.length > 0
    const older = Number(query.get('history_cursor')) || 0
    // The history has pages of three. Five entries give a next cursor of "3" and then null.
    const hasMoreHistory = history.length > older + 3
    return {
      entries: all.slice(from, from + PAGE_SIZE),
      has_more: all.length > from + PAGE_SIZE,
      next_cursor: all.length > from + PAGE_SIZE ? from + PAGE_SIZE : null,
      ...(query.get('include_history') !== '0' && {
        history: {
          entries: history.slice(older, older + 3),
          next_cursor: hasMoreHistory ? String(older + 3) : null,
          warnings: [],
        },
      }),
      items: groups,
      selected,
      active_id: activeId,
      next_steps: hasPlans ? NEXT_STEPS : [],
      decisions: hasPlans ? DECISIONS : [],
      links: findFilesByName(hasPlans ? ['supplier-contract.docx'] : []).map(({ id, content }) => ({
        id: `file-${id}`,
        title: content.name,
        kind: 'file',
        source_id: String(id),
      })),
    }
  })

  world.on('POST /api/workbench', ({ json }) => {
    const input = json<Asked>()
    const { action = '', context_id: groupId = null, revision, entry_id: entryId = 0 } = input
    const threadId = getReadableThread(input.thread_id).id
    const desk = getOrCreateWorkbench(threadId)
    const group = desk.groups.find(({ id }) => id === groupId)
    const title = input.title?.trim() ?? ''
    if (['create', 'rename'].includes(action) && (!title || title.length > 190))
      throw refuse(422, { message: 'Use a name of up to 190 characters.' })
    // A group that doesn't exist is answered like an outdated one. After this check, `rename` and
    // `select` can rely on `group`.
    if (['rename', 'select'].includes(action) && (!group || group.revision !== revision))
      throw refuse(409, {
        message: 'This group has changed since you opened it. Refresh and try again.',
      })
    switch (action) {
      case 'create': {
        const context = { id: `work-${world.nextId()}`, title, revision: 1 }
        desk.groups.push(context)
        // The first group becomes active by itself. Later ones have to be selected.
        desk.activeId ??= context.id
        return { context }
      }
      case 'rename':
        // Changes the object that is in `desk.groups`, so the list needs no update. The revision
        // goes from 1 to 2, and a window that still has 1 is refused from then on.
        return group && Object.assign(group, { title, revision: group.revision + 1 })
      case 'select':
        desk.activeId = groupId
        return {}
      case 'applied':
        // The name is stored as text, so the note keeps the name that the user had at this moment.
        desk.applied.set(entryId, `Applied by ${world.use(session).user.preferred_name}`)
        return {}
      case 'move':
        // A move without a group takes the entry out of its group.
        if (groupId) desk.groupOf.set(entryId, groupId)
        else desk.groupOf.delete(entryId)
        return {}
      // The type of `action` isn't checked when the JSON is read, so other values can get here.
      default:
        throw refuse(422, { message: 'This action isn’t supported.' })
    }
  })
}

/**
 * One shape for all actions. An action needs only some of the fields, so the endpoint has defaults
 * for those that can be absent.
 */
interface Asked {
  thread_id: number
  action: 'create' | 'rename' | 'select' | 'applied' | 'move'
  title: string
  context_id: string | null
  revision: number
  entry_id: number
}

/**
 * `source_id` is the ID of the message, which all of its steps share. A message without a work
 * history has no steps.
 */
const getStepEntries = ({ id, work_history: work }: StoredMessage) =>
  ((work?.events ?? []) as Activity[]).map((step) => ({
    kind: 'step',
    relation: 'activity',
    source_id: String(id),
    title: step.status,
    status: 'Completed',
    sequence: step.sequence,
    created_at: new Date(step.occurred_at_ms).toISOString(),
  }))

/**
 * `link` must come before `title` in the pattern, because the default of `title` reads it. A
 * source without a time of its own gets the time of the message.
 */
const getWebSourcesOfMessage = ({ sources = [], created_at }: StoredMessage) =>
  sources.map(({ link, title = link, saved_at }: MessageSource) => ({
    kind: 'web',
    relation: 'read',
    source_id: link,
    url: link,
    title,
    status: 'Read for this answer',
    created_at: saved_at ?? created_at,
  }))

/**
 * The part that results and history entries have in common. The callers add `relation` and
 * `created_at`.
 */
const toFileEntry = ({ id, content }: StoredFile) => ({
  kind: 'file',
  source_id: String(id),
  title: content.name,
  filename: content.name,
  mime: content.type,
  status: 'Ready',
  download: `/api/files/${id}/download`,
  format_checked: true,
  details: { creator_persona: 'quorvin' },
})

const toOutputFileEntry = (file: StoredFile, created_at: string, ordinal = 1) => ({
  ...toFileEntry(file),
  revision: { ordinal, verification_passed: true, verification_scope: 'structure' },
  relation: 'output',
  created_at,
})

/**
 * Files that sample conversations have created and used. The keys are the titles of the
 * conversations.
 */
const SAMPLES: Record<string, { made: string[]; used: string[] } | undefined> = {
  'Harbor Street: order list': {
    made: ['material-order.csv'],
    used: ['chimney.png', 'price-list.xlsx', 'permit-scan.pdf', 'notice-to-neighbors.md'],
  },
  'Shingle prices compared': {
    made: ['price-list.xlsx', 'roof-calculator.html'],
    used: ['supplier-contract.docx', 'material-order.csv', 'invoice_8841.zip'],
  },
}

/**
 * Comes first in the history of each conversation in `SAMPLES`.
 */
const MEMORY = {
  kind: 'memory',
  relation: 'read',
  source_id: 'memory-12',
  title: 'Harbor Street is covered in slate gray, the same as on Dunmore Hill',
  status: 'Remembered',
  created_at: '2026-03-02 08:15:00',
  text: 'Said by Maya in “Harbor Street: order list”.',
}

/**
 * The texts and states are the same as those of the commitments of "Harbor Street roof" in
 * `workContexts.ts`.
 */
const NEXT_STEPS = [
  { text: 'Order the flashing by Thursday', state: 'in_progress' },
  { text: 'Call Dana about the start', state: 'waiting' },
]

const DECISIONS = [{ id: 'd1', topic: 'Color', quote: 'Slate gray, the same as on Dunmore Hill.' }]
