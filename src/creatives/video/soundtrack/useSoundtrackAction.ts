import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { useVideoStudio } from '../useVideo.ts'

/**
 * Runs `work` as the action `name`. Shows `statusText` while it is running, and then the message
 * that `work` returns. If the user has left before the action fails, the error message begins with
 * `subject`, which defaults to the soundtrack of the video.
 */
type RunWithStatus = (
  name: string,
  statusText: string,
  work: () => Promise<string>,
  subject?: string,
) => void

export type SoundtrackAction = ReturnType<typeof useSoundtrackAction>

/** The name of the action that suggests audio. */
export const SUGGEST = 'suggest'

/**
 * Runs the actions of the soundtrack editor, like `useActionRunner`. `statusMessage` says what the
 * latest action is doing, and then its result. Errors are shown next to the action's button instead.
 */
export function useSoundtrackAction() {
  const studio = useVideoStudio()
  const { run, running, isBusy, getError } = useActionRunner()
  const [statusMessage, setStatusMessage] = useState('')
  const runWithStatus: RunWithStatus = (name, statusText, work, subject) => {
    const { draft } = studio.brief.store.getState()
    const defaultSubject = `Soundtrack for “${draft?.title ?? 'this video'}”`
    void run(name, subject ?? defaultSubject, async () => {
      setStatusMessage(statusText)
      let result = ''
      try {
        result = await work()
      } finally {
        setStatusMessage(result)
      }
    })
  }
  return {
    run: runWithStatus,
    /** Names of the running actions. */
    running,
    isBusy,
    getError,
    /** Whether the controls are disabled during an action. A suggestion doesn't disable them. */
    isLocked: running.some((name) => name !== SUGGEST),
    statusMessage,
  }
}
