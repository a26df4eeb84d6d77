import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { useVideoStudio } from '../useVideo.ts'

/**
 * Runs `work` as the action `name`. Shows `statusText` while it is running, and then the message
 * that `work` returns. Error messages mention `record`, which defaults to the soundtrack of the
 * video.
 */
export type RunWithStatus = (
  name: string,
  statusText: string,
  work: () => Promise<string>,
  record?: string,
) => void

/**
 * Like `useActionRunner`, with a message about the latest action and its result. Errors aren't part
 * of it. They are shown next to the action's button.
 */
export function useActionWithStatus() {
  const studio = useVideoStudio()
  const action = useActionRunner()
  const [statusMessage, setStatusMessage] = useState('')
  const runWithStatus: RunWithStatus = (name, statusText, work, record) => {
    const { draft } = studio.brief.store.getState()
    const defaultRecord = `Soundtrack for “${draft?.title ?? 'this video'}”`
    void action.run(name, record ?? defaultRecord, async () => {
      setStatusMessage(statusText)
      let result = ''
      try {
        result = await work()
      } finally {
        setStatusMessage(result)
      }
    })
  }
  return { action, statusMessage, runWithStatus }
}
