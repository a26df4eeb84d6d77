import { createStore } from 'zustand/vanilla'
import type { Unsaved } from '../../../kit/data/index.ts'
import { isConflictError } from '../../../lib/http.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createRequestGate } from './createRequestGate.ts'
import {
  BACKGROUND_MODES,
  getWorkbenchLoadQuery,
  shouldKeepOlderEntriesAfterLoad,
  mergeWorkbenchRecord,
  type LoadMode,
} from './loadModes.ts'
import {
  fetchWorkbenchRecord,
  sendWorkbenchAction,
  type WorkbenchAction,
  type WorkbenchRecord,
  type WorkbenchGroup,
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
  form: { renamedGroup: WorkbenchGroup | null } | null
}

export type Workbench = ReturnType<typeof createWorkbenchStore>

const LOAD_SOON_DELAY_MS = 800

/** Creates the store for the workbench of a conversation. */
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
  /**
   * Only one request runs at a time. A request by the user replaces a background request, and all
   * others are ignored: `start` returns null for them.
   */
  const requestGate = createRequestGate()
  /** Whether updates of the latest entries have to keep the older ones that are displayed. */
  let shouldKeepOlderEntries = false
  let loadSoonTimer: ReturnType<typeof setTimeout> | undefined

  async function loadWorkbenchRecord(mode: LoadMode = 'all') {
    const { record, selectedGroupId, form } = getState()
    const isInBackground = BACKGROUND_MODES.includes(mode)
    // Background updates pause while the user is naming a group.
    if (isInBackground && form) return
    const request = requestGate.start(isInBackground ? 'background request' : 'user request')
    if (!request) return
    if (!isInBackground) setState({ isLoading: true })
    let response: WorkbenchRecord | null = null
    let error = ''
    try {
      response = await fetchWorkbenchRecord({
        thread_id: threadId,
        context_id: selectedGroupId || null,
        ...getWorkbenchLoadQuery(mode, record),
      })
    } catch (failure) {
      error = getErrorMessage(failure)
    }
    if (!request.isCurrent()) return
    request.finish()
    if (response) {
      const newRecord = mergeWorkbenchRecord(mode, record, response, shouldKeepOlderEntries)
      shouldKeepOlderEntries = shouldKeepOlderEntriesAfterLoad(mode, shouldKeepOlderEntries)
      setState({ record: newRecord, loadedGroupId: selectedGroupId, error: '', isLoading: false })
    } else {
      // Select the group again that is still displayed.
      const { loadedGroupId } = getState()
      setState({ error, selectedGroupId: loadedGroupId, isLoading: false })
    }
  }

  /** Displays the result of an action until the record has been reloaded. */
  function showActionResult(action: WorkbenchAction, createdGroupId: string) {
    // Only close the form if its name was saved. Other actions can run while the user is still
    // typing.
    if (['create', 'rename'].includes(action.action)) setState({ form: null })
    if (action.action !== 'create' || !createdGroupId) return
    const createdGroup = { id: createdGroupId, title: action.title, revision: 0 }
    setState(({ record }) => ({
      selectedGroupId: createdGroupId,
      record: record && { ...record, groups: [...record.groups, createdGroup] },
    }))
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
      clearTimeout(loadSoonTimer)
      loadSoonTimer = setTimeout(() => {
        if (!document.hidden) void loadWorkbenchRecord(mode)
      }, LOAD_SOON_DELAY_MS)
    },
    /** Cancels a scheduled `loadSoon`. */
    cancelLoadSoon: () => clearTimeout(loadSoonTimer),

    selectGroup(selectedGroupId: string) {
      if (requestGate.isUserRequestPending()) return
      setState({ selectedGroupId })
      void loadWorkbenchRecord()
    },

    openForm: (renamedGroup: WorkbenchGroup | null) => setState({ form: { renamedGroup } }),
    closeForm: () => setState({ form: null }),

    /**
     * Runs an action. Forms pass `unsaved.trackSave`, so that their input counts as unsaved until the
     * request has succeeded.
     */
    async runAction(
      action: WorkbenchAction,
      trackSave: Unsaved['trackSave'] = async (work) => work(),
    ) {
      const request = requestGate.start('user request')
      if (!request) return
      setState({ isBusy: true })
      let error: unknown = null
      try {
        const createdGroupId = await trackSave(() => sendWorkbenchAction(threadId, action))
        if (request.isCurrent()) showActionResult(action, createdGroupId)
      } catch (failure) {
        error = failure
      }
      if (request.isCurrent()) {
        // The gate would ignore the reload while the action is pending.
        request.finish()
        if (!error || isConflictError(error)) await loadWorkbenchRecord()
        // Set the error last, because loading the record clears it.
        if (error) setState({ error: getErrorMessage(error) })
      }
      setState({ isBusy: false })
    },

    /** Ignores pending responses when the workbench is unmounted. */
    dispose() {
      requestGate.dispose()
      clearTimeout(loadSoonTimer)
    },
  }
}
