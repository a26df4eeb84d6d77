import { useEffect, useEffectEvent, useState } from 'react'
import { useLoad, usePoll } from '../../kit/data/index.ts'
import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { pause } from '../../lib/pause.ts'
import { toObjectOrEmpty, parseNumericId } from '../../lib/read.ts'
import { useStudio } from '../panel/useStudio.ts'
import { loadModelJobs, type CadJob } from './requests.ts'
import { usePrototypeSession, usePrototypeActions, usePrototypeSaveState } from './openPrototype.ts'

const POLL_MS = 4000

/**
 * Returns the requests for 3D models of the open prototype, newest first, and loads each model when
 * it is finished.
 */
export function use3dModelJobs() {
  const { host } = useStudio()
  const { itemEditor, handledJobResults } = usePrototypeActions()
  const id = usePrototypeSaveState(({ saved }) => saved?.id ?? null)
  const isSaved = id !== null
  const load = useLoad(['model jobs', id], (signal) => loadModelJobs(id ?? 0, signal), {
    enabled: isSaved,
  })
  usePoll(load.reload, { everyMs: POLL_MS, enabled: isSaved })
  const requestedJob = usePrototypeSession((session) => session.requestedJob)
  const loadedJobs = load.data?.jobs ?? []
  // A job that was just requested isn't in the list until the list reloads.
  const isRequestedJobMissing =
    requestedJob !== null && !loadedJobs.some((job) => job.id === requestedJob.id)
  const allJobs = isRequestedJobMissing ? [requestedJob, ...loadedJobs] : loadedJobs
  const prototypeJobs = allJobs.filter(({ workspace_id }) => workspace_id === id)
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
  /** Loads the saved prototype, to which the service has added the model. Keeps unsaved changes. */
  const refreshPrototypeOnceModelIsReady = () => {
    const finishedJob = prototypeJobs.find(({ status }) => status === 'completed')
    if (!finishedJob) return
    const key = `model ${finishedJob.id}`
    if (!markAsHandledIfNew(key)) return
    void itemEditor.refresh().catch(async () => {
      handledJobResults.delete(key)
      await pause(POLL_MS)
      // This runs the effect below again.
      setRetryCount((count) => count + 1)
    })
  }
  const handleJobs = useEffectEvent(() => {
    prototypeJobs.toReversed().forEach(deliverNewJobMessages)
    refreshPrototypeOnceModelIsReady()
  })
  useEffect(() => handleJobs(), [load.data, requestedJob, retryCount])

  return {
    list: prototypeJobs,
    hasLoaded: load.data !== undefined,
    error: load.error,
    /** Whether the service can create 3D models. Null until it has responded. */
    isServiceAvailable: load.data?.generation_available ?? null,
  }
}

export type ModelJobs = ReturnType<typeof use3dModelJobs>
