import { createStore } from 'zustand/vanilla'
import type { ShowToast } from '../../kit/ui/index.ts'
import { sessionStore, type KeyValueStorage } from '../../lib/storage.ts'
import { createAutosavedDesignDraft } from '../designs/openings/drafts.ts'
import { createSaveQueue, type SaveQueue } from '../saveQueue.ts'
import { createArtworkStore } from '../designs/tasks/artwork/artworkStore.ts'
import { createDesignSession } from '../designs/session/createDesignSession.ts'
import { createKeptTexts } from './createKeptTexts.ts'
import { createTabDescriptions } from './createTabDescriptions.ts'
import type { Tab, TabTargets, TargetOfTab } from './defineTab.ts'
import type { TabKey } from './tabs.ts'
import { isTabBusy, type TabStatus, type TabStatuses } from './tabStatuses.ts'

interface StudioState {
  tab: TabKey
  /** The tabs that the user has opened, including the current one. */
  visited: readonly TabKey[]
  tabStatuses: TabStatuses
  /**
   * What another tab has asked the current tab to show, for example a category. Null after the tab
   * has read it.
   */
  target: { key: TabKey; details: unknown } | null
  /**
   * Whether the latest changes to the open design could be lost, because the browser couldn't store
   * them.
   */
  isDesignDraftAtRisk: boolean
}

interface StudioOptions {
  /** The tabs of the Creatives panel that this device supports, in their order. */
  tabs: readonly Tab[]
  /** Identifies the account and the user. The storage keys of unsaved changes end with it. */
  scope: string
  toast: ShowToast
  draftStore?: KeyValueStorage
}

export type StudioCore = ReturnType<typeof createStudioCore>

/**
 * Creates the state and the functions that all tabs of the Creatives panel share while it is open.
 */
export function createStudioCore({ tabs, scope, toast, draftStore = sessionStore }: StudioOptions) {
  const firstTab = tabs[0]?.key ?? 'Home'
  const store = createStore<StudioState>(() => ({
    tab: firstTab,
    visited: [firstTab],
    tabStatuses: {},
    target: null,
    isDesignDraftAtRisk: false,
  }))
  const design = createDesignSession(() => toast(LINKS_REMOVED))
  const getTabStatus = (key: TabKey): TabStatus => {
    const status = store.getState().tabStatuses[key]
    if (status) return status
    // Until a tab has set its status, its stored draft counts as unsaved changes.
    const draft = tabs.find((tab) => tab.key === key)?.draft
    return { busy: false, unsaved: draft?.exists(scope) ?? false }
  }
  const tabDescriptions = createTabDescriptions()
  const saveQueues = new Map<TabKey, SaveQueue>()
  const designDraft = createAutosavedDesignDraft(design, {
    store: draftStore,
    scope,
    onStored(isStored) {
      if (store.getState().isDesignDraftAtRisk === isStored)
        store.setState({ isDesignDraftAtRisk: !isStored })
    },
  })

  const studio = {
    getState: store.getState,
    subscribe: store.subscribe,
    tabs,
    /** Identifies the account and the user. */
    scope,
    design,
    designDraft,
    artwork: createArtworkStore(),
    keptTexts: createKeptTexts(scope, draftStore),
    tabDescriptions,
    describeTab: tabDescriptions.describeTab,
    toast,

    showTab<Key extends TabKey>(key: Key, details?: TargetOfTab<Key>) {
      const { visited } = store.getState()
      store.setState({
        tab: key,
        visited: visited.includes(key) ? visited : [...visited, key],
        target: details === undefined ? null : { key, details },
      })
    },
    /**
     * Returns what another tab has asked this tab to show, and removes it, so that it's only shown
     * once.
     */
    takeTarget<Key extends keyof TabTargets>(key: Key): TabTargets[Key] | null {
      const { target } = store.getState()
      if (target?.key !== key) return null
      store.setState({ target: null })
      return target.details as TabTargets[Key]
    },

    setTabStatus(key: TabKey, changes: Partial<TabStatus>) {
      const { tabStatuses } = store.getState()
      const currentStatus = tabStatuses[key]
      const newStatus = { ...getTabStatus(key), ...changes }
      const hasChanged =
        !currentStatus ||
        newStatus.busy !== currentStatus.busy ||
        newStatus.unsaved !== currentStatus.unsaved
      if (hasChanged) store.setState({ tabStatuses: { ...tabStatuses, [key]: newStatus } })
    },
    /**
     * Returns whether a running action prevents others from starting in a tab. Defaults to the
     * current tab.
     */
    isBusy: (tab = store.getState().tab) => isTabBusy(store.getState().tabStatuses, tab),
    /**
     * Returns the queue for clicks on "Save" in a tab. A save starts as soon as no other action is
     * running. By then, there may be nothing left to save.
     */
    getSaveQueue(key: TabKey): SaveQueue {
      const saveQueue = saveQueues.get(key) ?? createSaveQueue(() => studio.isBusy(key))
      saveQueues.set(key, saveQueue)
      return saveQueue
    },
    /**
     * Returns whether a tab has unsaved changes, or any tab if `key` is missing. Ignores `keptTexts`.
     */
    isUnsaved: (key?: TabKey): boolean =>
      tabs.some((tab) => (!key || tab.key === key) && getTabStatus(tab.key).unsaved),
    /**
     * Returns whether there are drafts that the user can recover by reopening the closed panel, but
     * no longer after closing the browser tab.
     */
    hasDraftsOnlyInThisBrowserTab: (): boolean =>
      tabs.some(
        ({ key, draft }) =>
          draft !== undefined &&
          !draft.isLasting &&
          draft.exists(scope) &&
          getTabStatus(key).unsaved,
      ),
    /** Discards all unsaved changes in the panel, and cancels each queued click on "Save". */
    discard() {
      saveQueues.clear()
      design.close()
      for (const { draft } of tabs) draft?.discard(scope)
      studio.keptTexts.discardAll()
    },
  }
  design.subscribe(({ dirty }) => studio.setTabStatus('Designs', { unsaved: dirty }))
  store.subscribe(() => saveQueues.forEach((saveQueue) => saveQueue.resume()))
  return studio
}

const LINKS_REMOVED =
  'Removed navigation links for the deleted objects. Undo restores the objects and their links.'
