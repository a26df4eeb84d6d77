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

/** The work tool of the module at hand: its connection, its latest records, and the choice of a source. */
export function useWidget() {
  const { name: provider } = useModule()
  const { name = '', status = '' } = useSection('integration_widgets')[provider] ?? {}
  const label = name || (provider === 'github' ? 'GitHub' : provider)
  const isConnected = status === 'connected'
  // The first time the tool itself is asked too; later news is what the service has already.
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
  /** On its way: the select shows it at once. */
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
    // One after the other, so that the last choice is the one that is kept; only it is read.
    const saved = lastChoice.current.then(save)
    const settled = saved.catch(() => {})
    lastChoice.current = settled
    const isLast = () => lastChoice.current === settled
    setChosen(source_key)
    // The same source may be chosen again before its first choice is saved.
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
    /** Why the last choice wasn't saved. */
    refusal: error,
    sync() {
      clearError()
      void readAnew()
    },
    choose,
    source: chosen ?? load.data?.selected_source?.key ?? '',
    /** Its own panel, or the place where it can be connected. */
    target: { panel: isConnected ? `${provider}Workspace` : 'integrations' },
  }
}
