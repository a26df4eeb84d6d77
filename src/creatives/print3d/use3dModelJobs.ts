import { useEffect, useEffectEvent, useState } from 'react'
import { useLoad, usePoll } from '../../kit/data/index.ts'
import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { pause } from '../../lib/pause.ts'
import { toObjectOrEmpty, parseNumericId } from '../../lib/read.ts'
import { useStudio } from '../panel/useStudio.ts'
import { loadCadModelJobs, type CadJob } from './requests.ts'
import { usePrintSession, usePrintEditor, usePrototypeSaveState } from './usePrintEditor.ts'

const POLL_MS = 4000

/**
 * Returns the requests for 3D models of the open prototype, newest first, and loads each model when
 * it is finished.
 */
export function use3dModelJobs() {
  const { host } = useStudio()
  const { itemEditor, handledJobResults } = usePrintEditor()
  const id = usePrototypeSaveState(({ saved }) => saved?.id ?? null)
  const isSaved = id !== null
  const load = useLoad(['model jobs', id], (signal) => loadCadModelJobs(id ?? 0, signal), {
    enabled: isSaved,
  })
  usePoll(load.reload, { everyMs: POLL_MS, enabled: isSaved })
  const requestedJob = usePrintSession((session) => session.requestedJob)
  const loadedJobs = load.data?.jobs ?? []
  // A new request is missing in the list until the list has reloaded.
  const isMissing = requestedJob !== null && !loadedJobs.some((job) => job.id === requestedJob.id)
  const allJobs = isMissing ? [requestedJob, ...loadedJobs] : loadedJobs
  const prototypeJobs = allJobs.filter(({ workspace_id }) => workspace_id === id)
  /** Incremented to try again after a finished model couldn't be loaded. */
  const [retryCount, setRetryCount] = useState(0)

  const markAsHandledIfNew = (key: string) => {
    if (handledJobResults.has(key)) return false
    handledJobResults.add(key)
    return true
  }
  const deliverNewJobMessages = (job: CadJob) => {
    for (const event of job.events) {
      const message = parseNumericId(toObjectOrEmpty(event)['message_id'])
      if (message && markAsHandledIfNew(`message ${message}`))
        host.deliverMessage(event as unknown as CreativeChatEvent)
    }
  }
  /** Refreshes the prototype, which then contains the new model. Unsaved changes are kept. */
  const loadFinishedModel = (job: CadJob) => {
    const key = `model ${job.id}`
    if (!markAsHandledIfNew(key)) return
    void itemEditor.refresh().catch(async () => {
      handledJobResults.delete(key)
      await pause(POLL_MS)
      setRetryCount((count) => count + 1)
    })
  }
  const handleJobs = useEffectEvent(() => {
    // Deliver the messages about the oldest request first.
    prototypeJobs.toReversed().forEach(deliverNewJobMessages)
    const latestFinishedJob = prototypeJobs.find(({ status }) => status === 'completed')
    if (latestFinishedJob) loadFinishedModel(latestFinishedJob)
  })
  useEffect(() => handleJobs(), [load.data, requestedJob, retryCount])

  return {
    list: prototypeJobs,
    /** Whether the list has loaded. */
    areKnown: load.data !== undefined,
    error: load.error,
    /** Whether the service can create 3D models. Null until it has responded. */
    isServiceAvailable: load.data?.generation_available ?? null,
  }
}

export type ModelJobs = ReturnType<typeof use3dModelJobs>
