import { useMemo, useState } from 'react'
import { useLoadRecord } from '../../../kit/data/index.ts'
import { isSnapshotRefreshing, type Descriptor, type WorkspaceRecord } from './records.ts'
import type { WorkspaceRequests } from './requests.ts'
import { useRememberedView } from './useRememberedView.ts'
import { useViewHistory } from './useViewHistory.ts'
import type { KnownView, WorkspaceConfig, WorkspaceView } from './workspaceConfig.ts'

interface OpenViewOptions {
  config: WorkspaceConfig
  requests: WorkspaceRequests
  isReady: boolean
  accountId: string
  isSample: boolean
  runIfIdle: (name: string, work: () => Promise<unknown>) => Promise<unknown>
}

const FIRST_SAMPLE_TYPE = 'rfis'

/** Loads the open view, and returns it with the functions that open another one. */
export function useOpenView(options: OpenViewOptions) {
  const { config, requests, isReady, accountId, isSample, runIfIdle } = options
  const { provider, defaultView, fixedViewIds, lostAccessStatuses = [] } = config
  const [rememberedId, rememberId] = useRememberedView(provider, defaultView.id)
  const [sampleType, setSampleType] = useState(FIRST_SAMPLE_TYPE)
  const id = isSample ? `preview:${sampleType}` : rememberedId
  const history = useViewHistory(rememberId)

  const snapshotLoad = useLoadRecord(
    ['integration workspace', provider, accountId, id],
    (signal) =>
      isSample
        ? requests.loadSample(sampleType, signal)
        : requests.loadSnapshot({ scope: id }, signal),
    {
      enabled: isReady,
      lostStatuses: lostAccessStatuses,
      reloadOn: [provider, `${provider}_workspace`],
    },
  )
  const snapshot = snapshotLoad.data

  // Until the view has loaded, show what was known when the user opened it. After the page has
  // reloaded, that's only its ID, which is also the type of a fixed view.
  const knownView = history.getKnownView(id)
  const typeOfFixedView = fixedViewIds.includes(id) ? id : defaultView.id
  const assumedType = isSample ? sampleType : typeOfFixedView
  const view = useMemo<WorkspaceView>(() => {
    const descriptor = snapshot?.descriptor ?? knownView?.descriptor ?? { view: assumedType }
    return {
      id,
      type: descriptor.view,
      descriptor,
      name: snapshot ? snapshot.location_name : (knownView?.name ?? ''),
      snapshot,
      isSample,
      accountId,
    }
  }, [id, snapshot, knownView, assumedType, isSample, accountId])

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
    /** Opens a view from the tabs or a menu, and clears the history of the back button. */
    switchView(newId: string) {
      history.clear()
      rememberId(newId)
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
    /** Undefined if there is no previous view. */
    goBack: isSample ? undefined : history.goBack,
  }
}
