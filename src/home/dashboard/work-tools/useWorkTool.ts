import { useRef, useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { path } from '../../../lib/urls.ts'
import { useModule } from '../modules/useModule.ts'
import { useDashboardModuleData } from '../useDashboardModuleData.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { readWorkToolView } from './workToolView.ts'

const request = createHttpClient({
  sendsXhrHeader: true,
  errorMessageSources: ['error'],
  fallbackMessage: '',
})

const TIMEOUT_MS = 20_000

/**
 * Returns the state of the connected tool, such as Jira, that the current module shows: its
 * connection, its latest records and the selected source, such as a project.
 */
export function useWorkTool() {
  const { name: provider } = useModule()
  const { name = '', status = '' } = useDashboardSection('integration_widgets')[provider] ?? {}
  const label = name || (provider === 'github' ? 'GitHub' : provider)
  const isConnected = status === 'connected'
  // Whether the next request gets new data from the work tool. This applies to the first request
  // and to manual syncs. All others return what the service has saved.
  const shouldSync = useRef(true)
  const notLoaded = `${label} could not be loaded.`
  const load = useDashboardModuleData(
    provider,
    async (signal) => {
      const fresh = Number(shouldSync.current)
      shouldSync.current = false
      return request(path`/api/dashboard/integration/${provider}`, {
        query: { fresh },
        read: readWorkToolView,
        cache: 'no-store',
        timeoutMs: TIMEOUT_MS,
        signal,
        fallbackMessage: notLoaded,
        unreachable: notLoaded,
      })
    },
    { reloadOnSection: 'integration_widgets', isEnabled: isConnected },
  )
  const syncAndReload = () => {
    shouldSync.current = true
    return load.reload()
  }

  const selection = useSourceSelection(provider, syncAndReload)

  return {
    provider,
    label,
    status,
    isConnected,
    view: isConnected ? load.data : undefined,
    isLoading: load.refreshing || selection.isSaving,
    /** Why the source that the user selected last couldn't be saved, or null. */
    saveError: selection.error,
    loadError: load.error,
    sync() {
      selection.clearError()
      void syncAndReload()
    },
    selectSource: (sourceKey: string) => void selection.selectSource(sourceKey),
    source: selection.pendingSource ?? load.data?.selected_source?.key ?? '',
    /** Link to the tool's own panel, or to the integrations panel if the tool isn't connected. */
    target: { panel: isConnected ? `${provider}Workspace` : 'integrations' },
  }
}

/**
 * Saves the source, such as a project, that the user selects for a work tool. Then calls
 * `syncAndReload` to load its records.
 */
function useSourceSelection(provider: string, syncAndReload: () => Promise<unknown>) {
  const { runAlways, busy, error, clearError } = useActionRunner()
  const [selections] = useState(createLatestRequestTracker)
  const lastSave = useRef<Promise<unknown>>(Promise.resolve())
  /**
   * Key of the project or other source that the user has just selected, while the selection is
   * being saved. The select field shows it immediately.
   */
  const [pendingSource, setPendingSource] = useState<string | null>(null)

  async function selectSource(sourceKey: string) {
    const isLatestSelection = selections.start()
    setPendingSource(sourceKey)
    // `run` would ignore a selection that is made while another one is being saved.
    await runAlways('choice', async () => {
      await saveAfterPreviousSelection(sourceKey)
      if (isLatestSelection()) await syncAndReload()
    })
    if (isLatestSelection()) setPendingSource(null)
  }

  /** Selections are saved one after the other, so that the last one wins. */
  function saveAfterPreviousSelection(sourceKey: string) {
    const save = lastSave.current.then(() => saveSelectedSource(provider, sourceKey))
    // The next selection is also saved if this save fails.
    lastSave.current = save.catch(() => {})
    return save
  }

  return { pendingSource, selectSource, isSaving: busy, error, clearError }
}

function saveSelectedSource(provider: string, sourceKey: string) {
  const notSaved = 'That selection could not be saved.'
  return request('/api/dashboard/integration-source', {
    method: 'PUT',
    json: { provider, source_key: sourceKey },
    timeoutMs: TIMEOUT_MS,
    fallbackMessage: notSaved,
    unreachable: notSaved,
  })
}
