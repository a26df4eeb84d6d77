import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { createHttpClient, RequestError } from '../../../../lib/http.ts'
import { path } from '../../../../lib/urls.ts'
import { isExportRunning, readExportRun, type ExportRun } from './exportRun.ts'

const exportResultsRequest = createHttpClient({
  base: '/api/email-forms/exports',
  errorMessageSources: ['error', 'message'],
  fallbackMessage: (status) =>
    status === 401
      ? 'Sign in to view these results.'
      : 'Could not refresh these results. Try again.',
})

export type ExportAction = 'resume' | 'fresh' | 'cancel'

const POLL_MS = 10_000

/**
 * Loads a run that collects data from emails. Polls for its progress while it's working and the
 * page is visible, with one request at a time.
 */
export function useEmailExportRun(runId: string) {
  const [run, setRun] = useState<ExportRun | null>(null)
  const [error, setError] = useState('')
  const [busy, setBusy] = useState<ExportAction | 'refresh' | null>(null)
  const request = useRef<AbortController | null>(null)

  /** Loads the run. If there is an action, sends it first. */
  async function loadRun(action: ExportAction | null): Promise<boolean> {
    if (request.current) return false
    request.current = new AbortController()
    const { signal } = request.current
    setBusy(action ?? 'refresh')
    if (action) setError('')
    try {
      const address = path`/${runId}`
      if (action) await exportResultsRequest(address, { method: 'POST', json: { action }, signal })
      setRun(readExportRun(await exportResultsRequest(address, { signal })))
      setError('')
      return true
    } catch (failure) {
      if (!signal.aborted && failure instanceof RequestError) setError(failure.message)
      return false
    } finally {
      request.current = null
      setBusy(null)
    }
  }

  const loadRunUnlessFinished = useEffectEvent(() => {
    const isFinished = run !== null && !isExportRunning(run)
    if (!document.hidden && !isFinished) void loadRun(null)
  })
  useEffect(() => {
    // React doesn't allow passing effect events to other functions, so wrap it.
    const updateRun = () => loadRunUnlessFinished()
    // Don't load the run if the message is unmounted right away, because the user scrolls past it.
    const firstLoad = setTimeout(updateRun)
    const poll = setInterval(updateRun, POLL_MS)
    document.addEventListener('visibilitychange', updateRun)
    return () => {
      clearTimeout(firstLoad)
      clearInterval(poll)
      document.removeEventListener('visibilitychange', updateRun)
      request.current?.abort()
    }
  }, [])

  return {
    run,
    error,
    busy,
    perform: (action: ExportAction) => loadRun(action),
    refresh: () => loadRun(null),
  }
}
