import { useMemo, useState } from 'react'
import { useActionRunner, usePollingWhileUpdating, useRecord } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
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
import { useRefreshAfterMissedChange } from './useRefreshAfterMissedChange.ts'
import { useRememberedView } from './useRememberedView.ts'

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
 * Loads the view that is opened in a workspace, and returns its records and the actions for them.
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

  const load = useRecord(
    ['integration workspace', provider, connection, scope],
    (signal) =>
      isSample ? requests.loadSample(sampleView, signal) : requests.loadSnapshot({ scope }, signal),
    { enabled: isReady, lostStatuses, reloadOn: [provider, `${provider}_workspace`] },
  )
  const snapshot = load.data
  const account = useAccountSnapshot(load, connection)
  const polling = usePollingWhileUpdating(load.reload, {
    subject: scope,
    isUpdating: isReady && snapshot !== undefined && isSnapshotRefreshing(snapshot),
    isPaused: stopsAtErrors && Boolean(load.error ?? action.error),
  })

  const {
    records: details,
    threads,
    addContent,
  } = useLoadedContent(`${connection} ${scope} ${snapshot?.synced_at}`)

  /** Runs an action, unless another one is still running. */
  const runIfIdle = async (name: string, work: () => Promise<unknown>) =>
    action.busy ? false : action.run(name, work)

  const requestWorkspaceRefresh = async () => {
    await requests.refresh(scope)
    polling.resetCount()
    await load.reload()
  }
  const refreshAfterMissedChange = useRefreshAfterMissedChange({
    scope,
    isSettled: snapshot !== undefined && !isSnapshotRefreshing(snapshot),
    refresh: () => void action.run('refresh', requestWorkspaceRefresh),
  })

  // Until the service's description of the open view has loaded, derive the view from its scope.
  const defaultScope = defaultScopes.includes(scope) ? scope : root.scope
  const viewUntilLoaded = isSample ? sampleView : defaultScope
  const place = useMemo<Place>(() => {
    const knownPlace = history.openingPlace?.scope === scope ? history.openingPlace : null
    return {
      scope,
      descriptor: snapshot?.descriptor ?? knownPlace?.descriptor ?? { view: viewUntilLoaded },
      name: snapshot ? snapshot.location_name : (knownPlace?.name ?? ''),
      snapshot,
      isSample,
      connection,
    }
  }, [scope, snapshot, history.openingPlace, viewUntilLoaded, isSample, connection])

  /** Opens a view, such as a folder. `from` is the record that the user has clicked to open it. */
  async function openViewFromService(descriptor: Descriptor, from?: WorkspaceRecord) {
    const { scope: openedScope } = await requests.openView({
      descriptor,
      // Tell the service from which record the view is opened, but only if that record itself
      // contains the link to the view.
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
    account,
    action,
    isUpdating: polling.isPolling || action.isBusy('refresh'),
    isOpening: action.running.some((name) => name.startsWith('open ')),
    /** Whether a refresh takes so long that the app no longer checks for its result. */
    isLate: polling.isLate,
    details,
    threads,
    refresh: () => runIfIdle('refresh', requestWorkspaceRefresh),

    /** Opens a view by its scope (ID), and clears the history of the back button. */
    openScope(newScope: string) {
      history.clear()
      rememberScope(newScope)
    },
    /** Opens a place that our service already has, and adds the current one to the history. */
    openKnownPlace: (newPlace: KnownPlace) => history.openPlace(newPlace, place),
    goBack: isSample ? undefined : history.goBack,
    openView: (descriptor: Descriptor, from?: WorkspaceRecord) =>
      isSample
        ? setSampleView(descriptor.view)
        : runIfIdle(`open ${from?.id ?? descriptor.view}`, () =>
            openViewFromService(descriptor, from),
          ),

    loadDetails: ({ id }: WorkspaceRecord) =>
      runIfIdle(`details ${id}`, async () =>
        addContent({ records: { [id]: await requests.loadDetails(id, scope) } }),
      ),
    loadThread: ({ id }: WorkspaceRecord) =>
      runIfIdle(`thread ${id}`, async () =>
        addContent({ threads: { [id]: await requests.loadThread(id, scope) } }),
      ),

    /**
     * Called after the user has approved a change at the external service. Notifies other panels
     * and refreshes the list.
     */
    handleActionApproved() {
      emitWorkspaceChanged(provider)
      if (polling.isPolling) refreshAfterMissedChange()
      else void action.run('refresh', requestWorkspaceRefresh)
    },
  }
}

export const emitWorkspaceChanged = (provider: WorkspaceConfig['provider']) =>
  emitAppEvent('quorvin:resource-changed', {
    domain: provider,
    panels: [`${provider}_workspace`],
    open: false,
  })
