import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'

export type NearbyRequestRunner = ReturnType<typeof useNearbyRequestRunner>

/**
 * Runs the requests of the nearby search and its visit lists, one at a time. `progressText` tells the
 * user what is running.
 */
export function useNearbyRequestRunner() {
  const action = useActionRunner()
  const [progressText, setProgressText] = useState('')
  return {
    action,
    progressText,
    /** `recordTitle` is named in the error message if the request fails. */
    runWithProgressText: (
      text: string,
      sendRequest: () => Promise<unknown>,
      recordTitle?: string,
    ) =>
      // An action doesn't start while another one with the same name is running.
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
