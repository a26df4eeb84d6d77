import { useMemo, useState } from 'react'
import { useActionRunner, useLoadRecord } from '../../../kit/data/index.ts'
import type { WorkspaceConfig, Place } from './workspaceConfig.ts'
import {
  buildWorkspaceApiClient,
  isSnapshotRefreshing,
  type Descriptor,
  type WorkspaceRecord,
} from './records.ts'
import { useAccountSnapshot } from './useAccountSnapshot.ts'
import { useLoadedContent } from './useLoadedContent.ts'
import { usePlaceHistory, type KnownPlace } from './usePlaceHistory.ts'
import { useRememberedView } from './useRememberedView.ts'
import { useWorkspaceRefresh } from './useWorkspaceRefresh.ts'

interface WorkspaceOptions {
  /** Whether the selected account is known. Nothing loads before that. */
  isReady: boolean
  /** Id of the selected account. Only set if the service can have several accounts. */
  connection?: string
  /** Whether to show sample records, which can't be changed. */
  isSample?: boolean
  /**
   * Whether the user has selected another account that hasn't loaded yet. Actions are then
   * disabled, because their results would be lost.
   */
  isAccountChanging?: boolean
}

/** The view that is displayed first if the service can't be connected yet. */
const FIRST_SAMPLE_VIEW = 'rfis'

export type Workspace = ReturnType<typeof useIntegrationWorkspace>

/**
 * Loads the place that is open in a workspace, and returns its records and the actions for them.
 *
 * An account at an external service has places, such as folders or boards. Our service saves each
 * place as a view. The view's `scope` is its ID, its `descriptor` says what it shows, and its
 * `snapshot` contains the saved records.
 */
export function useIntegrationWorkspace(
  config: Pick<
    WorkspaceConfig,
    'provider' | 'root' | 'defaultScopes' | 'lostStatuses' | 'stopsAtErrors'
  >,
  { isReady, connection = '', isSample = false, isAccountChanging = false }: WorkspaceOptions,
) {
  const { provider, root, defaultScopes, lostStatuses, stopsAtErrors } = config
  const [requests] = useState(() => buildWorkspaceApiClient(provider))
  const [rememberedScope, rememberScope] = useRememberedView(provider, root.scope)
  const [sampleView, setSampleView] = useState(FIRST_SAMPLE_VIEW)
  const scope = isSample ? `preview:${sampleView}` : rememberedScope
  const history = usePlaceHistory(rememberScope)

  const ownAction = useActionRunner()
  const action = { ...ownAction, busy: ownAction.busy || isAccountChanging }
  /** Runs an action, unless another one is still running. */
  const runIfIdle = async (name: string, work: () => Promise<unknown>) =>
    action.busy ? false : action.run(name, work)

  const load = useLoadRecord(
    ['integration workspace', provider, connection, scope],
    (signal) =>
      isSample ? requests.loadSample(sampleView, signal) : requests.loadSnapshot({ scope }, signal),
    { enabled: isReady, lostStatuses, reloadOn: [provider, `${provider}_workspace`] },
  )
  const snapshot = load.data
  const account = useAccountSnapshot(load, connection)
  const { requestRefresh, isUpdating, isLate, handleActionApproved } = useWorkspaceRefresh({
    provider,
    stopsAtErrors,
    requests,
    scope,
    load,
    action,
    isReady,
  })
  const { details, threads, loadDetails, loadThread } = useLoadedContent({
    requests,
    scope,
    dataVersion: `${connection} ${scope} ${snapshot?.synced_at}`,
    runIfIdle,
  })

  // The scope of a default view is also its type.
  const defaultView = defaultScopes.includes(scope) ? scope : root.scope
  const place = useDisplayedPlace({
    scope,
    snapshot,
    lastOpenedPlace: history.lastOpenedPlace,
    viewUntilLoaded: isSample ? sampleView : defaultView,
    isSample,
    connection,
  })

  /** Asks our service for the view that shows `descriptor`, and opens it. */
  async function openViewFromService(descriptor: Descriptor, from?: WorkspaceRecord) {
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
    history.openPlace({ scope: openedScope, descriptor: loadedDescriptor, name }, place)
  }

  return {
    requests,
    place,
    load,
    /** The latest snapshot of this account. It contains the connection's status and settings. */
    account,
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

    isOpening: action.running.some((name) => name.startsWith('open ')),
    /** Opens a view by its scope (ID), and clears the history of the back button. */
    openScope(newScope: string) {
      history.clear()
      rememberScope(newScope)
    },
    /** Opens a place that our service already has, and adds the current one to the history. */
    openKnownPlace: (newPlace: KnownPlace) => history.openPlace(newPlace, place),
    /** Opens a view, such as a folder. `from` is the record that the user has clicked to open it. */
    openView: (descriptor: Descriptor, from?: WorkspaceRecord) =>
      isSample
        ? setSampleView(descriptor.view)
        : runIfIdle(`open ${from?.id ?? descriptor.view}`, () =>
            openViewFromService(descriptor, from),
          ),
    goBack: isSample ? undefined : history.goBack,
  }
}

interface DisplayedPlaceOptions extends Omit<Place, 'descriptor' | 'name'> {
  lastOpenedPlace: KnownPlace | null
  /** Type of the view that is assumed until its descriptor is known. */
  viewUntilLoaded: string
}

/**
 * Describes the open place: with its snapshot or, until that has loaded, with what was known when the
 * user opened it. After the page has reloaded, only the `scope` is known.
 */
function useDisplayedPlace(options: DisplayedPlaceOptions): Place {
  const { scope, snapshot, lastOpenedPlace, viewUntilLoaded, isSample, connection } = options
  return useMemo(() => {
    const knownPlace = lastOpenedPlace?.scope === scope ? lastOpenedPlace : null
    return {
      scope,
      descriptor: snapshot?.descriptor ?? knownPlace?.descriptor ?? { view: viewUntilLoaded },
      name: snapshot ? snapshot.location_name : (knownPlace?.name ?? ''),
      snapshot,
      isSample,
      connection,
    }
  }, [scope, snapshot, lastOpenedPlace, viewUntilLoaded, isSample, connection])
}
