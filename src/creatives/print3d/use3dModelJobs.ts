import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { useLoad, usePoll } from '../../kit/data/index.ts'
import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { pause } from '../../lib/pause.ts'
import { toObjectOrEmpty, parseNumericId } from '../../lib/read.ts'
import { useStudio } from '../panel/useStudio.ts'
import { loadModelJobs, type CadJob } from './requests.ts'
import { usePrototypeSession, usePrototypeActions, usePrototypeSaveState } from './usePrototype.ts'

const POLL_MS = 4000

export type ModelJobs = ReturnType<typeof use3dModelJobs>

/**
 * Returns the requests for 3D models of the open prototype, newest first, and loads each model when
 * it is finished.
 */
export function use3dModelJobs() {
  const id = usePrototypeSaveState(({ saved }) => saved?.id ?? null)
  const isSaved = id !== null
  const load = useLoad(['model jobs', id], (signal) => loadModelJobs(id ?? 0, signal), {
    enabled: isSaved,
  })
  usePoll(load.reload, { everyMs: POLL_MS, enabled: isSaved })
  const requestedJob = usePrototypeSession((session) => session.requestedJob)
  const jobs = useMemo(() => {
    const loadedJobs = load.data?.jobs ?? []
    // A job that was just requested isn't in the list until the list reloads.
    const isRequestedJobMissing =
      requestedJob !== null && !loadedJobs.some((job) => job.id === requestedJob.id)
    const allJobs = isRequestedJobMissing ? [requestedJob, ...loadedJobs] : loadedJobs
    return allJobs.filter(({ workspace_id }) => workspace_id === id)
  }, [load.data, requestedJob, id])
  useHandleJobResults(jobs)

  return {
    list: jobs,
    hasLoaded: load.data !== undefined,
    error: load.error,
    /** Whether the service can create 3D models. Null until it has responded. */
    isServiceAvailable: load.data?.generation_available ?? null,
  }
}

/**
 * Passes new messages about the jobs to the chat, and loads a finished model into the open
 * prototype.
 */
function useHandleJobResults(jobs: readonly CadJob[]) {
  const { host } = useStudio()
  const { itemEditor, loadedModelJobIds, deliveredMessageIds } = usePrototypeActions()
  const [retryCount, setRetryCount] = useState(0)

  const handleJobResults = useEffectEvent(() => {
    jobs.toReversed().forEach(deliverNewMessages)
    const finishedJob = jobs.find(({ status }) => status === 'completed')
    if (finishedJob) refreshPrototypeOnce(finishedJob)
  })
  // Each new `retryCount` runs this again.
  useEffect(() => handleJobResults(), [jobs, retryCount])

  function deliverNewMessages(job: CadJob) {
    for (const event of job.events) {
      const message = parseNumericId(toObjectOrEmpty(event)['message_id'])
      if (!message || deliveredMessageIds.has(message)) continue
      deliveredMessageIds.add(message)
      host.deliverMessage(event as unknown as CreativeChatEvent)
    }
  }

  /** Loads the saved prototype, to which the service has added the model. Keeps unsaved changes. */
  function refreshPrototypeOnce({ id }: CadJob) {
    if (loadedModelJobIds.has(id)) return
    loadedModelJobIds.add(id)
    void itemEditor.refresh().catch(async () => {
      // Try again after a pause. Polling doesn't do this: while the response stays the same, so does
      // `jobs`, and the effect doesn't run.
      loadedModelJobIds.delete(id)
      await pause(POLL_MS)
      setRetryCount((count) => count + 1)
    })
  }
}
