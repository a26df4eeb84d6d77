import { useEffect, useState } from 'react'
import { useLoadRecord, usePoll } from '../../../../kit/data/index.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { isDraftBeingGenerated, readGeneratedDraft } from './generatedDrafts.ts'
import { setDraftUnfinished, type JobId } from './unfinishedDrafts.ts'
import type { Generation } from './useDraftGeneration.ts'

const POLL_MS = 2500

interface GeneratedDraftOptions extends Pick<SectionProps, 'site' | 'connection'> {
  jobId: JobId
  generation: Generation
}

/**
 * Loads a draft, and reloads it regularly until it has been generated. Also keeps the list of
 * unfinished drafts up to date.
 */
export function useGeneratedDraft(options: GeneratedDraftOptions) {
  const { site, connection, jobId, generation } = options
  const { section, displayedDraft } = generation
  const load = useLoadRecord(['hosted-job', site.id, jobId], (signal) =>
    connection.read('job', readGeneratedDraft, { job_id: jobId }, signal),
  )
  const [hasLostConnection, setLostConnection] = useState(false)
  const isRunning = load.data !== undefined && isDraftBeingGenerated(load.data.state)
  const canRecoverFromError = load.error !== null && !load.isLost
  usePoll(
    async () => {
      if (!(await load.reload())) throw new Error('No answer')
      setLostConnection(false)
    },
    {
      everyMs: POLL_MS,
      enabled: isRunning || canRecoverFromError,
      onConnectionLost: () => setLostConnection(true),
    },
  )
  // As long as the state is unknown, assume that the draft is still being generated. Otherwise, the
  // user could generate it twice.
  const mightBeRunning =
    !hasLostConnection && !load.isLost && (isRunning || load.data === undefined)
  useEffect(
    () => setDraftUnfinished(section, jobId, mightBeRunning),
    // `displayedDraft` also changes when the user opens the same draft again, which counts it as
    // unfinished.
    [section, jobId, mightBeRunning, displayedDraft],
  )
  return { load, isRunning }
}
