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
  const isListed = loadedJobs.some((job) => job.id === requestedJob?.id)
  const workspaceJobs = (
    requestedJob && !isListed ? [requestedJob, ...loadedJobs] : loadedJobs
  ).filter(({ workspace_id }) => workspace_id === id)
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
  const handleJobs = useEffectEvent(() => {
    workspaceJobs.toReversed().forEach(deliverNewJobMessages)
    const finished = workspaceJobs.find(({ status }) => status === 'completed')
    const key = `model ${finished?.id}`
    // Load the finished model. Unsaved changes are kept.
    if (finished && markAsHandledIfNew(key))
      void itemEditor.refresh().catch(async () => {
        handledJobResults.delete(key)
        await pause(POLL_MS)
        setRetryCount((count) => count + 1)
      })
  })
  useEffect(() => handleJobs(), [load.data, requestedJob, retryCount])

  return {
    list: workspaceJobs,
    /** Whether the list has loaded. */
    areKnown: load.data !== undefined,
    error: load.error,
    /** Whether the service can create 3D models. Null until it has responded. */
    isServiceAvailable: load.data?.generation_available ?? null,
  }
}

export type ModelJobs = ReturnType<typeof use3dModelJobs>
