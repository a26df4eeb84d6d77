import { useEffect, useEffectEvent } from 'react'
import { useLoad, usePoll } from '../../kit/data/index.ts'
import type { CreativeChatEvent } from '../../kit/panels/index.ts'
import { fieldsOf, idOf } from '../../lib/read.ts'
import { useStudio } from '../panel/useStudio.ts'
import { loadJobs, type CadJob } from './requests.ts'
import { usePrints, usePrintState } from './usePrints.ts'

const POLL_MS = 4000

/** The models that were ordered of the open prototype, the newest first. */
export function useJobs() {
  const { host } = useStudio()
  const { editor, seen } = usePrints()
  const id = usePrintState(({ saved }) => saved?.id ?? null)
  const when = id !== null
  const load = useLoad(['model jobs', id], (signal) => loadJobs(id ?? 0, signal), { when })
  usePoll(load.reload, { everyMs: POLL_MS, when })
  const jobs = load.data?.jobs.filter(({ workspace_id }) => workspace_id === id) ?? []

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
    // It comes beneath whatever was typed since.
    if (finished && isFirst(key)) void editor.refresh().catch(() => seen.delete(key))
  })
  useEffect(() => follow(), [load.data])

  return {
    jobs,
    areKnown: load.data !== undefined,
    error: load.error,
    isAvailable: load.data?.generation_available ?? null,
    add(job: CadJob) {
      load.change((known) => ({
        ...known,
        jobs: [job, ...known.jobs.filter((other) => other.id !== job.id)],
      }))
      handOn(job)
    },
  }
}

export type Jobs = ReturnType<typeof useJobs>
