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
  useDeliverJobMessages(jobs)
  useLoadFinishedModel(jobs)

  return {
    list: jobs,
    hasLoaded: load.data !== undefined,
    error: load.error,
    /** Whether the service can create 3D models. Null until it has responded. */
    isServiceAvailable: load.data?.generation_available ?? null,
  }
}

/** Passes new messages about the jobs to the chat. */
function useDeliverJobMessages(jobs: readonly CadJob[]) {
  const { host } = useStudio()
  const { deliveredMessageIds } = usePrototypeActions()
  const deliverNewMessages = useEffectEvent(() => {
    const oldestJobFirst = jobs.toReversed()
    for (const event of oldestJobFirst.flatMap(({ events }) => events)) {
      const messageId = parseNumericId(toObjectOrEmpty(event)['message_id'])
      if (!messageId || deliveredMessageIds.has(messageId)) continue
      deliveredMessageIds.add(messageId)
      host.deliverMessage(event as unknown as CreativeChatEvent)
    }
  })
  useEffect(() => deliverNewMessages(), [jobs])
}

/**
 * Reloads the open prototype once a job has finished, because the service has then added the model
 * to it. Keeps unsaved changes.
 */
function useLoadFinishedModel(jobs: readonly CadJob[]) {
  const { itemEditor, loadedModelJobIds } = usePrototypeActions()
  const [retryCount, setRetryCount] = useState(0)
  const loadFinishedModelOnce = useEffectEvent(() => {
    const finishedJob = jobs.find(({ status }) => status === 'completed')
    if (!finishedJob || loadedModelJobIds.has(finishedJob.id)) return
    loadedModelJobIds.add(finishedJob.id)
    void itemEditor.refresh().catch(async () => {
      loadedModelJobIds.delete(finishedJob.id)
      await pause(POLL_MS)
      // Run the effect again. Polling doesn't do this as long as `jobs` stays the same.
      setRetryCount((count) => count + 1)
    })
  })
  useEffect(() => loadFinishedModelOnce(), [jobs, retryCount])
}
