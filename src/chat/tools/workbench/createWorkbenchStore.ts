import { createStore } from 'zustand/vanilla'
import type { Unsaved } from '../../../kit/data/index.ts'
import { isConflictError } from '../../../lib/http.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import {
  BACKGROUND_MODES,
  getWorkbenchLoadQuery,
  mergeWorkbenchRecord,
  type LoadMode,
} from './loadModes.ts'
import {
  fetchWorkbenchRecord,
  sendWorkbenchAction,
  type WorkbenchAction,
  type WorkbenchRecord,
  type WorkContext,
} from './record.ts'

export interface WorkbenchState {
  record: WorkbenchRecord | null
  /** ID of the group of work that the user has selected. Empty for the whole conversation. */
  selectedGroupId: string
  /**
   * ID of the group whose `record` is displayed. Differs from `selectedGroupId` while another group
   * is loading.
   */
  loadedGroupId: string
  /** Why the last request or action of the workbench failed. */
  error: string
  /**
   * Whether an action of the workbench is running, such as renaming a group. The record is reloaded
   * before it ends, so `isLoading` can be true at the same time.
   */
  isBusy: boolean
  /** Whether the record is loading for the user. Background requests don't count. */
  isLoading: boolean
  /** The form to name a group. `renamedGroup` is the group to rename, or null for a new one. */
  form: { renamedGroup: WorkContext | null } | null
}

export type Workbench = ReturnType<typeof createWorkbenchStore>

const LOAD_SOON_DELAY_MS = 800

/**
 * Creates the store for the workbench of a conversation. New requests are ignored while another one
 * is pending. Only a request by the user can replace a pending background request.
 */
export function createWorkbenchStore(threadId: number) {
  const { getState, setState, subscribe } = createStore<WorkbenchState>(() => ({
    record: null,
    selectedGroupId: '',
    loadedGroupId: '',
    error: '',
    isBusy: false,
    isLoading: false,
    form: null,
  }))
  const requests = createLatestRequestTracker()
  /** Which request is pending, and so decides whether a new one can start. */
  let pendingRequest: 'user request' | 'background request' | null = null
  /** Whether the user has loaded older pages. Updates of the latest entries have to keep them. */
  let hasOlderPages = false
  let timer: ReturnType<typeof setTimeout> | undefined

  /**
   * Starts a request, and returns a function to check whether it's still the latest one. Returns
   * null if a pending request doesn't allow a new one.
   */
  const startWorkbenchRequest = (isInBackground = false) => {
    if (pendingRequest === 'user request' || (pendingRequest && isInBackground)) return null
    pendingRequest = isInBackground ? 'background request' : 'user request'
    return requests.start()
  }

  async function loadWorkbenchRecord(mode: LoadMode = 'all') {
    const { record, selectedGroupId, form } = getState()
    const isInBackground = BACKGROUND_MODES.includes(mode)
    // Background updates pause while the user is naming a group.
    if (isInBackground && form) return
    const isCurrent = startWorkbenchRequest(isInBackground)
    if (!isCurrent) return
    if (!isInBackground) setState({ isLoading: true })
    try {
      const response = await fetchWorkbenchRecord({
        thread_id: threadId,
        context_id: selectedGroupId || null,
        ...getWorkbenchLoadQuery(mode, record),
      })
      if (!isCurrent()) return
      setState({
        record: mergeWorkbenchRecord(mode, record, response, hasOlderPages),
        loadedGroupId: selectedGroupId,
        error: '',
      })
      if (mode !== 'latestInBackground')
        hasOlderPages = mode === 'olderEntries' || mode === 'olderHistory'
    } catch (error) {
      if (isCurrent())
        setState(({ loadedGroupId }) => ({
          error: getErrorMessage(error),
          selectedGroupId: loadedGroupId,
        }))
    } finally {
      if (isCurrent()) {
        pendingRequest = null
        setState({ isLoading: false })
      }
    }
  }

  return {
    getState,
    subscribe,
    loadWorkbenchRecord,

    /**
     * Loads the record after a short delay. If this is called again during the delay, the delay
     * starts again. If the page is hidden at the end of the delay, nothing is loaded.
     */
    loadSoon(mode: LoadMode = 'latestInBackground') {
      clearTimeout(timer)
      timer = setTimeout(() => {
        if (!document.hidden) void loadWorkbenchRecord(mode)
      }, LOAD_SOON_DELAY_MS)
    },
    /** Cancels a scheduled `loadSoon`. */
    cancelLoadSoon: () => clearTimeout(timer),

    view(selectedGroupId: string) {
      if (pendingRequest === 'user request') return
      setState({ selectedGroupId })
      void loadWorkbenchRecord()
    },

    openForm: (renamedGroup: WorkContext | null) => setState({ form: { renamedGroup } }),
    closeForm: () => setState({ form: null }),

    /**
     * Runs an action. Forms pass `unsaved.save` as `send`, so that their input counts as unsaved
     * until the request has succeeded.
     */
    async act(action: WorkbenchAction, send: Unsaved['save'] = async (work) => work()) {
      const isCurrent = startWorkbenchRequest()
      if (!isCurrent) return
      setState({ isBusy: true })
      try {
        const createdGroupId = await send(() => sendWorkbenchAction(threadId, action))
        if (!isCurrent()) return
        // Only close the form if its name was saved. Other actions can run while the user is still
        // typing.
        if (['create', 'rename'].includes(action.action)) setState({ form: null })
        if (createdGroupId && action.action === 'create')
          setState(({ record }) => ({
            selectedGroupId: createdGroupId,
            // Display the new group's name before the record is reloaded.
            record: record && {
              ...record,
              items: [...record.items, { id: createdGroupId, title: action.title, revision: 0 }],
            },
          }))
        // The action is complete. While it counts as pending, `loadWorkbenchRecord` does nothing.
        pendingRequest = null
        await loadWorkbenchRecord()
      } catch (error) {
        if (!isCurrent()) return
        pendingRequest = null
        if (isConflictError(error)) await loadWorkbenchRecord()
        setState({ error: getErrorMessage(error) })
      } finally {
        setState({ isBusy: false })
      }
    },

    /** Ignores pending responses when the workbench is unmounted. */
    dispose() {
      requests.invalidate()
      clearTimeout(timer)
    },
  }
}
