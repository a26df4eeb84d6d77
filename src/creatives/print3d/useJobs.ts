import { useEffect, useEffectEvent, useState } from 'react'
import { useLoad, usePoll } from '../../kit/data/index.ts'
import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { pause } from '../../lib/pause.ts'
import { fieldsOf, idOf } from '../../lib/read.ts'
import { useStudio } from '../panel/useStudio.ts'
import { loadJobs, type CadJob } from './requests.ts'
import { usePrintSession, usePrints, usePrintState } from './usePrints.ts'

const POLL_MS = 4000

/** The requested models of the open prototype, newest first. */
export function useJobs() {
  const { host } = useStudio()
  const { editor, seen } = usePrints()
  const id = usePrintState(({ saved }) => saved?.id ?? null)
  const when = id !== null
  const load = useLoad(['model jobs', id], (signal) => loadJobs(id ?? 0, signal), { when })
  usePoll(load.reload, { everyMs: POLL_MS, when })
  const ordered = usePrintSession((session) => session.ordered)
  const listed = load.data?.jobs ?? []
  const isListed = listed.some((job) => job.id === ordered?.id)
  const jobs = (ordered && !isListed ? [ordered, ...listed] : listed).filter(
    ({ workspace_id }) => workspace_id === id,
  )
  const [misses, setMisses] = useState(0)

  const isFirst = (key: string) => !seen.has(key) && Boolean(seen.add(key))
  const handOn = (job: CadJob) => {
    for (const event of job.events) {
      const message = idOf(fieldsOf(event)['message_id'])
      if (message && isFirst(`message ${message}`))
        host.deliver(event as unknown as CreativeChatEvent)
    }
  }
  const follow = useEffectEvent(() => {
    jobs.toReversed().forEach(handOn)
    const finished = jobs.find(({ status }) => status === 'completed')
    const key = `model ${finished?.id}`
    // Loads the model and keeps unsaved changes.
    if (finished && isFirst(key))
      void editor.refresh().catch(async () => {
        seen.delete(key)
        await pause(POLL_MS)
        setMisses((count) => count + 1)
      })
  })
  useEffect(() => follow(), [load.data, ordered, misses])

  return {
    jobs,
    areKnown: load.data !== undefined,
    error: load.error,
    isAvailable: load.data?.generation_available ?? null,
  }
}

export type Jobs = ReturnType<typeof useJobs>
