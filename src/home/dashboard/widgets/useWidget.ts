import { useRef, useState } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { createClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import { useModule } from '../modules/frames.tsx'
import { useModuleData } from '../useModuleData.ts'
import { useSection } from '../useSection.ts'
import { readWidgetView } from './widgetView.ts'

const request = createClient({ xhr: true, errorSources: ['error'], fallback: '' })

const TIMEOUT_MS = 20_000

/**
 * The work tool of the current module: its connection, its latest records and the selected source.
 */
export function useWidget() {
  const { name: provider } = useModule()
  const { name = '', status = '' } = useSection('integration_widgets')[provider] ?? {}
  const label = name || (provider === 'github' ? 'GitHub' : provider)
  const isConnected = status === 'connected'
  // At first and after a manual sync, the service asks the tool itself. Otherwise it returns what
  // it has saved.
  const isFresh = useRef(true)
  const notLoaded = `${label} could not be loaded.`
  const load = useModuleData(
    provider,
    'integration_widgets',
    async (signal) => {
      const fresh = Number(isFresh.current)
      isFresh.current = false
      return request(path`/api/dashboard/integration/${provider}`, {
        query: { fresh },
        read: readWidgetView,
        cache: 'no-store',
        timeoutMs: TIMEOUT_MS,
        signal,
        fallback: notLoaded,
        unreachable: notLoaded,
      })
    },
    { when: isConnected },
  )
  const { runAlways, busy, error, clearError } = useAction()
  /** The source that is being saved. The select field shows it immediately. */
  const [pendingSource, setPendingSource] = useState<string | null>(null)
  const lastSave = useRef<Promise<unknown>>(Promise.resolve())
  const reloadFromTool = () => {
    isFresh.current = true
    return load.reload()
  }

  function selectSource(source_key: string) {
    const notSaved = 'That selection could not be saved.'
    const save = () =>
      request('/api/dashboard/integration-source', {
        method: 'PUT',
        json: { provider, source_key },
        timeoutMs: TIMEOUT_MS,
        fallback: notSaved,
        unreachable: notSaved,
      })
    // Save one choice after the other, so that the last one wins, and only reload for that one.
    const saved = lastSave.current.then(save)
    const settled = saved.catch(() => {})
    lastSave.current = settled
    const isLast = () => lastSave.current === settled
    setPendingSource(source_key)
    // The user can choose the same source again before the first choice has been saved.
    void runAlways('choice', async () => {
      await saved
      if (isLast()) await reloadFromTool()
    }).finally(() => isLast() && setPendingSource(null))
  }

  return {
    provider,
    label,
    status,
    isConnected,
    view: isConnected ? load.data : undefined,
    isLoading: load.refreshing || busy,
    error: error ?? load.error,
    /** Why the last choice couldn't be saved. */
    saveError: error,
    sync() {
      clearError()
      void reloadFromTool()
    },
    selectSource,
    source: pendingSource ?? load.data?.selected_source?.key ?? '',
    /** The tool's own panel, or the panel for connecting it. */
    target: { panel: isConnected ? `${provider}Workspace` : 'integrations' },
  }
}
