import { useMemo } from 'react'
import { useLoadRecord } from '../../../kit/data/index.ts'
import { isSnapshotRefreshing, type Descriptor, type WorkspaceRecord } from './records.ts'
import type { WorkspaceRequests } from './requests.ts'
import { useRememberedView } from './useRememberedView.ts'
import { useViewHistory } from './useViewHistory.ts'
import type { WorkspaceActionRunner } from './useWorkspaceActionRunner.ts'
import type { KnownView, WorkspaceView } from './views.ts'
import type { WorkspaceConfig } from './workspaceConfig.ts'

interface OpenViewOptions {
  config: WorkspaceConfig
  requests: WorkspaceRequests
  accountId: string
  /** Whether to load the view. */
  enabled: boolean
  action: WorkspaceActionRunner
}

/**
 * Loads the open view, and returns it with the functions that open another one. `views.ts` explains
 * what a view is.
 */
export function useOpenView(options: OpenViewOptions) {
  const { config, requests, accountId, enabled, action } = options
  const { provider, defaultView, fixedViewIds, lostAccessStatuses = [] } = config
  const [id, setId] = useRememberedView(provider, defaultView.id)
  const history = useViewHistory(setId)
  const snapshotLoad = useLoadRecord(
    ['integration workspace', provider, accountId, id],
    (signal) => requests.loadSnapshot({ scope: id }, signal),
    {
      enabled,
      lostStatuses: lostAccessStatuses,
      reloadOn: [provider, `${provider}_workspace`],
    },
  )
  const snapshot = snapshotLoad.data

  /** What was known about the view when the user opened it. Null after the page has reloaded. */
  const knownView = history.getKnownView(id)
  // The ID of a fixed view, such as "contacts", is also its type. For other views, this is a guess.
  const assumedType = fixedViewIds.includes(id) ? id : defaultView.id
  const view = useMemo<WorkspaceView>(() => {
    const descriptor = snapshot?.descriptor ?? knownView?.descriptor ?? { view: assumedType }
    return {
      id,
      type: descriptor.view,
      descriptor,
      name: snapshot ? snapshot.location_name : (knownView?.name ?? ''),
      snapshot,
      isSample: false,
      accountId,
    }
  }, [id, snapshot, knownView, assumedType, accountId])

  /** Asks our service for the view with this descriptor, and opens it. */
  async function findAndOpenView(descriptor: Descriptor, from?: WorkspaceRecord) {
    const { scope: newId } = await requests.openView({
      descriptor,
      // The service rejects a source record that doesn't contain this link itself.
      ...(from?.navigate === descriptor && { source_scope: id, source_record_id: from.id }),
    })
    const newSnapshot = await requests.loadSnapshot({ scope: newId })
    // If our service doesn't have the view's data yet, it has to load it from the external service.
    if (!newSnapshot.synced_at && !isSnapshotRefreshing(newSnapshot)) await requests.refresh(newId)
    const { descriptor: loadedDescriptor, location_name: name } = newSnapshot
    history.openView({ id: newId, descriptor: loadedDescriptor, name }, view)
  }

  return {
    view,
    snapshotLoad,
    /** Whether `openByDescriptor` is opening another view. */
    isOpeningView: action.running.some((name) => name.startsWith('open ')),
    /** Opens a view from the tabs or a menu, and clears the history of the back button. */
    switchView(newId: string) {
      history.clear()
      setId(newId)
    },
    /** Opens a view that the user has opened before. The back button leads to the current one. */
    openSavedView: (savedView: KnownView) => history.openView(savedView, view),
    /**
     * Opens what the descriptor describes, such as a folder. `from` is the record that the user has
     * clicked to open it.
     */
    openByDescriptor: (descriptor: Descriptor, from?: WorkspaceRecord) =>
      action.runIfIdle(`open ${from?.id ?? descriptor.view}`, () =>
        findAndOpenView(descriptor, from),
      ),
    /** Undefined if there is no previous view. */
    goBack: history.goBack,
  }
}
