import { useMemo, useState } from 'react'
import { useActionRunner, useLoadRecord } from '../../../kit/data/index.ts'
import type { WorkspaceConfig, WorkspaceView } from './workspaceConfig.ts'
import {
  buildWorkspaceApiClient,
  isSnapshotRefreshing,
  type Descriptor,
  type WorkspaceRecord,
} from './records.ts'
import { useAccountSnapshot } from './useAccountSnapshot.ts'
import { useLoadedContent } from './useLoadedContent.ts'
import { useRememberedView } from './useRememberedView.ts'
import { useViewHistory, type KnownView } from './useViewHistory.ts'
import { useWorkspaceRefresh } from './useWorkspaceRefresh.ts'

interface WorkspaceOptions {
  /** Whether the selected account is known. Nothing loads before that. */
  isReady: boolean
  /** Id of the selected account. Only set if the service can have several accounts. */
  accountId?: string
  /** Whether to show sample records, which can't be changed. */
  isSample?: boolean
  /**
   * Whether the user has selected another account that hasn't loaded yet. Actions are then
   * disabled, because their results would be lost.
   */
  isAccountChanging?: boolean
}

const FIRST_SAMPLE_TYPE = 'rfis'

export type Workspace = ReturnType<typeof useIntegrationWorkspace>

/**
 * Loads the open view of a workspace, and returns its records and the actions for them. A view is a
 * saved list of records. Its scope is its ID, such as "files:photos", and its descriptor says what
 * it contains: `{ view: 'files', folder_id: 'photos' }`.
 */
export function useIntegrationWorkspace(
  config: Pick<
    WorkspaceConfig,
    'provider' | 'root' | 'defaultScopes' | 'lostStatuses' | 'stopsAtErrors'
  >,
  { isReady, accountId = '', isSample = false, isAccountChanging = false }: WorkspaceOptions,
) {
  const { provider, root, defaultScopes, lostStatuses, stopsAtErrors } = config
  const [requests] = useState(() => buildWorkspaceApiClient(provider))
  const [rememberedScope, rememberScope] = useRememberedView(provider, root.scope)
  const [sampleType, setSampleType] = useState(FIRST_SAMPLE_TYPE)
  const scope = isSample ? `preview:${sampleType}` : rememberedScope
  const history = useViewHistory(rememberScope)

  const ownAction = useActionRunner()
  const action = { ...ownAction, busy: ownAction.busy || isAccountChanging }
  /** Runs an action, unless another one is still running. */
  const runIfIdle = async (name: string, work: () => Promise<unknown>) =>
    action.busy ? false : action.run(name, work)

  const snapshotLoad = useLoadRecord(
    ['integration workspace', provider, accountId, scope],
    (signal) =>
      isSample ? requests.loadSample(sampleType, signal) : requests.loadSnapshot({ scope }, signal),
    { enabled: isReady, lostStatuses, reloadOn: [provider, `${provider}_workspace`] },
  )
  const snapshot = snapshotLoad.data
  const accountSnapshot = useAccountSnapshot(snapshotLoad, accountId)
  const { requestRefresh, isUpdating, isLate, handleActionApproved } = useWorkspaceRefresh({
    provider,
    stopsAtErrors,
    requests,
    scope,
    snapshotLoad,
    action,
    isReady,
  })
  const { details, threads, loadDetails, loadThread } = useLoadedContent({
    requests,
    scope,
    dataVersion: `${accountId} ${scope} ${snapshot?.synced_at}`,
    runIfIdle,
  })

  // Until the view has loaded, assume its type (`descriptor.view`). For default views such as
  // "contacts", it's the same as the scope.
  const defaultType = defaultScopes.includes(scope) ? scope : root.scope
  const view = useOpenView({
    scope,
    snapshot,
    knownView: history.getKnownView(scope),
    assumedType: isSample ? sampleType : defaultType,
    isSample,
    accountId,
  })

  /** Asks our service for the view with this descriptor, and opens it. */
  async function findAndOpenView(descriptor: Descriptor, from?: WorkspaceRecord) {
    const { scope: openedScope } = await requests.openView({
      descriptor,
      // The service rejects a source record that doesn't contain this link itself.
      ...(from?.navigate === descriptor && { source_scope: scope, source_record_id: from.id }),
    })
    const openedSnapshot = await requests.loadSnapshot({ scope: openedScope })
    // If our service doesn't have the view's data yet, it has to load it from the external service.
    if (!openedSnapshot.synced_at && !isSnapshotRefreshing(openedSnapshot))
      await requests.refresh(openedScope)
    const { descriptor: loadedDescriptor, location_name: name } = openedSnapshot
    history.openView({ scope: openedScope, descriptor: loadedDescriptor, name }, view)
  }

  return {
    requests,
    view,
    snapshotLoad,
    /** The latest snapshot of this account. It contains the connection's status and settings. */
    accountSnapshot,
    action,

    /** Whether the records are being refreshed from the external service. */
    isUpdating,
    isLate,
    refresh: () => runIfIdle('refresh', requestRefresh),
    handleActionApproved,

    details,
    threads,
    loadDetails,
    loadThread,

    isOpeningView: action.running.some((name) => name.startsWith('open ')),
    /** Opens a view from the tabs or a menu, and clears the history of the back button. */
    switchView(newScope: string) {
      history.clear()
      rememberScope(newScope)
    },
    /** Opens a view that the user has opened before. The back button leads to the current one. */
    openSavedView: (savedView: KnownView) => history.openView(savedView, view),
    /**
     * Opens what the descriptor describes, such as a folder. `from` is the record that the user has
     * clicked to open it.
     */
    browse: (descriptor: Descriptor, from?: WorkspaceRecord) =>
      isSample
        ? setSampleType(descriptor.view)
        : runIfIdle(`open ${from?.id ?? descriptor.view}`, () => findAndOpenView(descriptor, from)),
    goBack: isSample ? undefined : history.goBack,
  }
}

interface OpenViewOptions extends Omit<WorkspaceView, 'descriptor' | 'name'> {
  knownView: KnownView | null
  /** The view's type, if nothing else is known about it yet. */
  assumedType: string
}

/**
 * Returns the open view with its snapshot or, until that has loaded, with what was known when the
 * user opened it. After the page has reloaded, only the `scope` is known.
 */
function useOpenView(options: OpenViewOptions): WorkspaceView {
  const { scope, snapshot, knownView, assumedType, isSample, accountId } = options
  return useMemo(
    () => ({
      scope,
      descriptor: snapshot?.descriptor ?? knownView?.descriptor ?? { view: assumedType },
      name: snapshot ? snapshot.location_name : (knownView?.name ?? ''),
      snapshot,
      isSample,
      accountId,
    }),
    [scope, snapshot, knownView, assumedType, isSample, accountId],
  )
}
