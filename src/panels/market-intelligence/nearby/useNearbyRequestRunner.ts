import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'

export type NearbyRequestRunner = ReturnType<typeof useNearbyRequestRunner>

/** Runs one request at a time. `pendingText` tells the user what is running. */
export function useNearbyRequestRunner() {
  const action = useActionRunner()
  const [progressText, setProgressText] = useState('')
  return {
    action,
    pendingText: progressText,
    /** `recordTitle` is named in the error message if the request fails. */
    runWithProgressText: (
      text: string,
      sendRequest: () => Promise<unknown>,
      recordTitle?: string,
    ) =>
      action.run('work', recordTitle, async () => {
        setProgressText(text)
        try {
          await sendRequest()
        } finally {
          setProgressText('')
        }
      }),
  }
}
