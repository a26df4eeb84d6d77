import { useRef, useState } from 'react'
import { useAction } from '../../../kit/data/index.ts'
import { createClient } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import { useModule } from '../modules/frames.tsx'
import { useOwnLoad } from '../useOwnLoad.ts'
import { useSection } from '../useSection.ts'
import { readWidgetView } from './widgetView.ts'

const request = createClient({ xhr: true, errors: ['error'], fallback: '' })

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
  const load = useOwnLoad(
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
  const [chosen, setChosen] = useState<string | null>(null)
  const lastChoice = useRef<Promise<unknown>>(Promise.resolve())
  const readAnew = () => {
    isFresh.current = true
    return load.reload()
  }

  function choose(source_key: string) {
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
    const saved = lastChoice.current.then(save)
    const settled = saved.catch(() => {})
    lastChoice.current = settled
    const isLast = () => lastChoice.current === settled
    setChosen(source_key)
    // The user can choose the same source again before the first choice has been saved.
    void runAlways('choice', async () => {
      await saved
      if (isLast()) await readAnew()
    }).finally(() => isLast() && setChosen(null))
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
    refusal: error,
    sync() {
      clearError()
      void readAnew()
    },
    choose,
    source: chosen ?? load.data?.selected_source?.key ?? '',
    /** The tool's own panel, or the panel for connecting it. */
    target: { panel: isConnected ? `${provider}Workspace` : 'integrations' },
  }
}
