import { createStore } from 'zustand/vanilla'
import type { Unsaved } from '../../../kit/data/index.ts'
import type { Query } from '../../../lib/http.ts'
import { isConflict } from '../../../lib/http.ts'
import { createLatest } from '../../../lib/latest.ts'
import { messageOf } from '../../../lib/messageOf.ts'
import { mergeWorkbenchEntries } from './entries.ts'
import {
  loadRecord,
  sendAction,
  type WorkbenchAction,
  type WorkbenchEntry,
  type WorkbenchRecord,
  type WorkContext,
} from './record.ts'

export interface WorkbenchState {
  record: WorkbenchRecord | null
  /** The group on view; empty for the whole conversation. */
  viewed: string
  /** The group that the record is about: one that can't be loaded doesn't take its place. */
  shown: string
  /** Why the last load or action failed. */
  error: string
  /** An action runs. */
  isBusy: boolean
  /** A load runs that the user has asked for. */
  isLoading: boolean
  /** A group is named: a new one, or the one that it holds. */
  form: { renames: WorkContext | null } | null
}

/**
 * What a load asks for: all anew, the same without a sign of it, the news alone, or an older page of
 * the record or of the history.
 */
export type LoadMode = 'replace' | 'reconcile' | 'quiet' | 'records' | 'history'

export type Workbench = ReturnType<typeof createWorkbench>

const BY_ITSELF: readonly LoadMode[] = ['reconcile', 'quiet']
const DELAY_MS = 800

/**
 * The record of one conversation's work. One request at a time: another one meanwhile is dropped,
 * but the user needn't wait for one that the page has sent by itself.
 */
export function createWorkbench(threadId: number) {
  const { getState, setState, subscribe } = createStore<WorkbenchState>(() => ({
    record: null,
    viewed: '',
    shown: '',
    error: '',
    isBusy: false,
    isLoading: false,
    form: null,
  }))
  const requests = createLatest()
  let running: 'for the user' | 'by itself' | null = null
  let hasOlderPages = false
  let timer: ReturnType<typeof setTimeout> | undefined

  /** Null while the user's last request is on its way. */
  const begin = (isSilent = false) => {
    if (running === 'for the user' || (running && isSilent)) return null
    running = isSilent ? 'by itself' : 'for the user'
    return requests.start()
  }

  async function load(mode: LoadMode = 'replace') {
    const { record, viewed, form } = getState()
    const isSilent = BY_ITSELF.includes(mode)
    const isCurrent = isSilent && form ? null : begin(isSilent)
    if (!isCurrent) return
    if (!isSilent) setState({ isLoading: true })
    try {
      const answer = await loadRecord({
        thread_id: threadId,
        context_id: viewed || null,
        ...pageOf(mode, record),
      })
      if (!isCurrent()) return
      setState({ record: applied(mode, record, answer, hasOlderPages), shown: viewed, error: '' })
      if (mode !== 'quiet') hasOlderPages = mode === 'records' || mode === 'history'
    } catch (error) {
      if (isCurrent()) setState(({ shown }) => ({ error: messageOf(error), viewed: shown }))
    } finally {
      if (isCurrent()) {
        running = null
        setState({ isLoading: false })
      }
    }
  }

  return {
    getState,
    subscribe,
    load,

    /** Once more in a moment, unless the page is hidden by then; the latest request counts. */
    loadSoon(mode: LoadMode = 'quiet') {
      clearTimeout(timer)
      timer = setTimeout(() => {
        if (!document.hidden) void load(mode)
      }, DELAY_MS)
    },
    /** Takes back what `loadSoon` has planned. */
    cancelLoadSoon: () => clearTimeout(timer),

    view(viewed: string) {
      if (running === 'for the user') return
      setState({ viewed })
      void load()
    },

    openForm: (renames: WorkContext | null) => setState({ form: { renames } }),
    closeForm: () => setState({ form: null }),

    /** `send` knows what was typed for it. */
    async act(action: WorkbenchAction, send: Unsaved['save'] = async (work) => work()) {
      const isCurrent = begin()
      if (!isCurrent) return
      setState({ isBusy: true })
      try {
        const created = await send(() => sendAction(threadId, action))
        if (!isCurrent()) return
        // Of the other actions none takes along the name that is being typed.
        if (['create', 'rename'].includes(action.action)) setState({ form: null })
        if (created && action.action === 'create')
          setState(({ record }) => ({
            viewed: created,
            // It has its name before the record is loaded anew.
            record: record && {
              ...record,
              items: [...record.items, { id: created, title: action.title, revision: 0 }],
            },
          }))
        running = null
        await load()
      } catch (error) {
        if (!isCurrent()) return
        running = null
        if (isConflict(error)) await load()
        setState({ error: messageOf(error) })
      } finally {
        setState({ isBusy: false })
      }
    },

    /** Drops what is on its way: nobody looks at this one any more. */
    dispose() {
      requests.invalidate()
      clearTimeout(timer)
    },
  }
}

function pageOf(mode: LoadMode, record: WorkbenchRecord | null): Query {
  switch (mode) {
    case 'quiet':
      // Without a record there is no history either that could stay.
      return record ? { include_history: 0 } : {}
    case 'records':
      return { cursor: record?.next_cursor || null, include_history: 0 }
    case 'history':
      return { history_cursor: record?.history?.next_cursor || null }
    default:
      return {}
  }
}

function applied(
  mode: LoadMode,
  held: WorkbenchRecord | null,
  answer: WorkbenchRecord,
  hasOlderPages: boolean,
): WorkbenchRecord {
  if (!held) return answer
  switch (mode) {
    case 'quiet':
      return { ...answer, history: held.history, ...(hasOlderPages && withOlder(held, answer)) }
    case 'records':
      return {
        ...answer,
        entries: mergeWorkbenchEntries(held.entries, answer.entries),
        history: held.history,
      }
    case 'history': {
      const { history } = answer
      if (!history) return held
      const entries = mergeWorkbenchEntries(held.history?.entries ?? [], history.entries)
      return { ...held, history: { ...history, entries } }
    }
    default:
      return answer
  }
}

/** The newest page replaces itself; what the user has fetched beyond it stays, and so does the place. */
function withOlder(held: WorkbenchRecord, answer: WorkbenchRecord): Partial<WorkbenchRecord> {
  const idOf = ({ id = Infinity }: WorkbenchEntry) => id
  const oldest = Math.min(...answer.entries.map(idOf))
  const older = held.entries.filter((entry) => idOf(entry) < oldest)
  return {
    entries: mergeWorkbenchEntries(older, answer.entries),
    has_more: held.has_more,
    next_cursor: held.next_cursor,
  }
}
