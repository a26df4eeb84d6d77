import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { useVideoStudio } from '../useVideo.ts'

/** `mix` saves a version of the movie with another soundtrack. */
type SoundtrackActionName = 'suggest' | 'music' | 'upload' | 'mix' | `remove ${string | number}`

interface SoundtrackActionOptions {
  name: SoundtrackActionName
  /** The status that is shown while the action is running. */
  statusText?: string
  /**
   * What the action changes. If the user has left before it fails, the error message begins with
   * this. Defaults to the soundtrack of the video.
   */
  errorSubject?: string
  /** Returns the status that is shown afterwards. */
  work: () => Promise<string>
}

export type SoundtrackAction = ReturnType<typeof useSoundtrackAction>

/**
 * Runs the actions of the soundtrack editor, and holds the status of the latest one. Errors aren't
 * part of the status, because they are shown next to the action's button.
 */
export function useSoundtrackAction() {
  const studio = useVideoStudio()
  const { run, running, isBusy, getError } = useActionRunner()
  const [statusMessage, setStatusMessage] = useState('')

  function runWithStatus({ name, statusText = '', errorSubject, work }: SoundtrackActionOptions) {
    const { draft } = studio.brief.store.getState()
    const defaultSubject = `Soundtrack for “${draft?.title ?? 'this video'}”`
    void run(name, errorSubject ?? defaultSubject, async () => {
      setStatusMessage(statusText)
      try {
        setStatusMessage(await work())
      } catch (failure) {
        setStatusMessage('')
        throw failure
      }
    })
  }

  return {
    run: runWithStatus,
    // Unlike in `useActionRunner`, these functions only accept the names of soundtrack actions.
    isBusy: (name: SoundtrackActionName) => isBusy(name),
    getError: (name: SoundtrackActionName) => getError(name),
    statusMessage,
    /** Whether the controls are disabled during an action. A suggestion doesn't disable them. */
    isLocked: running.some((name) => name !== 'suggest'),
    /** Unlike the other controls, items can also be removed while others are being removed. */
    canRemoveItems: running.every((name) => name === 'suggest' || name.startsWith('remove ')),
  }
}
