import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react'
import {
  useActionRunner,
  usePollingWhileUpdating,
  useRecord,
  type Loaded,
} from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import type { WorkspaceConfig, Place } from './workspaceConfig.ts'
import {
  buildWorkspaceApiClient,
  isSnapshotRefreshing,
  type Descriptor,
  type Snapshot,
  type Thread,
  type WorkspaceRecord,
} from './records.ts'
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
  const [sampleView, setSampleView] = useState('rfis')
  const scope = isSample ? `preview:${sampleView}` : rememberedScope
  const [previousPlaces, setPreviousPlaces] = useState<KnownPlace[]>([])
  /**
   * Location and name of the view that is being opened. They are displayed while its records load,
   * so that the tabs and the name don't change twice.
   */
  const [nextPlace, setNextPlace] = useState<KnownPlace | null>(null)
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

  const { records, threads, addContent } = useLoadedContent(
    `${connection} ${scope} ${snapshot?.synced_at}`,
  )

  /** Runs an action, unless another one is still running. */
  const runIfIdle = async (name: string, work: () => Promise<unknown>) =>
    action.busy ? false : action.run(name, work)

  const requestWorkspaceRefresh = async () => {
    await requests.refresh(scope)
    polling.resetCount()
    await load.reload()
  }
  // Scope (ID) of a view in which the user has changed something while it was being refreshed. The
  // refresh may have missed the change, so refresh the view again afterwards.
  const scopeToRefreshAgain = useRef<string | null>(null)
  const isSettled = snapshot !== undefined && !isSnapshotRefreshing(snapshot)
  const refreshAgain = useEffectEvent(() => {
    if (scopeToRefreshAgain.current !== scope) return
    scopeToRefreshAgain.current = null
    void action.run('refresh', requestWorkspaceRefresh)
  })
  useEffect(() => {
    if (isSettled) refreshAgain()
  }, [isSettled, scope])

  // Until the service's description of the open view has loaded, derive the view from its scope.
  const defaultScope = defaultScopes.includes(scope) ? scope : root.scope
  const defaultView = isSample ? sampleView : defaultScope
  const place = useMemo<Place>(() => {
    const knownPlace = nextPlace?.scope === scope ? nextPlace : null
    return {
      scope,
      descriptor: snapshot?.descriptor ?? knownPlace?.descriptor ?? { view: defaultView },
      name: snapshot ? snapshot.location_name : (knownPlace?.name ?? ''),
      snapshot,
      isSample,
      connection,
    }
  }, [scope, snapshot, nextPlace, defaultView, isSample, connection])

  const openKnownPlace = (newPlace: KnownPlace) => {
    setPreviousPlaces([...previousPlaces, place])
    setNextPlace(newPlace)
    rememberScope(newPlace.scope)
  }

  const openPreviousPlace = () => {
    const previousPlace = previousPlaces.at(-1)
    if (previousPlace === undefined) return
    setPreviousPlaces(previousPlaces.slice(0, -1))
    setNextPlace(previousPlace)
    rememberScope(previousPlace.scope)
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
    details: records,
    threads,
    refresh: () => runIfIdle('refresh', requestWorkspaceRefresh),

    /** Opens a view by its scope (ID), and clears the history of the back button. */
    openScope(next: string) {
      setPreviousPlaces([])
      rememberScope(next)
    },
    goToPlace: openKnownPlace,
    goBack: previousPlaces.length > 0 && !isSample ? openPreviousPlace : undefined,
    /**
     * Opens a view, such as a folder. If our service doesn't have its data yet, it first has to
     * load it from the external service.
     */
    openView: (descriptor: Descriptor, from?: WorkspaceRecord) =>
      isSample
        ? setSampleView(descriptor.view)
        : runIfIdle(`open ${from?.id ?? descriptor.view}`, async () => {
            const opened = await requests.openView({
              descriptor,
              // Tell the service from which record the view is opened, but only if that record
              // itself contains the link to the view.
              ...(from?.navigate === descriptor && {
                source_scope: scope,
                source_record_id: from.id,
              }),
            })
            const openedSnapshot = await requests.loadSnapshot({ scope: opened.scope })
            if (!openedSnapshot.synced_at && !isSnapshotRefreshing(openedSnapshot))
              await requests.refresh(opened.scope)
            openKnownPlace({
              ...opened,
              descriptor: openedSnapshot.descriptor,
              name: openedSnapshot.location_name,
            })
          }),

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
      if (polling.isPolling) scopeToRefreshAgain.current = scope
      else void action.run('refresh', requestWorkspaceRefresh)
    },
  }
}

/** Location and name of a view, as far as they are known before its records have loaded. */
interface KnownPlace {
  scope: string
  descriptor?: Descriptor | null | undefined
  name?: string | undefined
}

export const emitWorkspaceChanged = (provider: WorkspaceConfig['provider']) =>
  emitAppEvent('quorvin:resource-changed', {
    domain: provider,
    panels: [`${provider}_workspace`],
    open: false,
  })

/**
 * Returns the data that contains the account's connection status. While another view of the same
 * account loads, this is still the data of the previous view.
 */
function useAccountSnapshot(
  { data: snapshot, loading }: Pick<Loaded<Snapshot>, 'data' | 'loading'>,
  connection: string,
): Snapshot | undefined {
  const [lastResponse, setLastResponse] = useState({ connection, snapshot })
  if (!loading && snapshot !== lastResponse.snapshot) setLastResponse({ connection, snapshot })
  const isLoadingOtherView = loading && lastResponse.connection === connection
  return isLoadingOtherView ? lastResponse.snapshot : snapshot
}

interface LoadedContent {
  dataVersion: string
  records: Record<string, Partial<WorkspaceRecord>>
  threads: Record<string, Thread>
}

const NO_CONTENT: LoadedContent = { dataVersion: '', records: {}, threads: {} }

/**
 * Stores the details and message threads that were loaded for single records. `dataVersion`
 * identifies the version of the displayed records. When it changes, the content is outdated and
 * discarded.
 */
function useLoadedContent(dataVersion: string) {
  const [loadedContent, setLoadedContent] = useState<LoadedContent>({ ...NO_CONTENT, dataVersion })
  const getContentOfVersion = (content: LoadedContent) =>
    content.dataVersion === dataVersion ? content : NO_CONTENT
  const { records, threads } = getContentOfVersion(loadedContent)
  return {
    records,
    threads,
    /**
     * Stores content that was requested in this render. If the records have been reloaded since,
     * it belongs to an outdated version and isn't displayed.
     */
    addContent: (newContent: Partial<LoadedContent>) =>
      setLoadedContent((current) => {
        const content = getContentOfVersion(current)
        return {
          dataVersion,
          records: { ...content.records, ...newContent.records },
          threads: { ...content.threads, ...newContent.threads },
        }
      }),
  }
}
