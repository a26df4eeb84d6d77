import { useState } from 'react'
import { useActionRunner } from '../../../kit/data/index.ts'

export type PendingTextRunner = ReturnType<typeof usePendingTextRunner>

/** Runs one request at a time. `pendingText` tells the user what is running. */
export function usePendingTextRunner() {
  const action = useActionRunner()
  const [pendingText, setPendingText] = useState('')
  return {
    action,
    pendingText,
    /** `recordTitle` is named in the error message if the request fails. */
    runWithText: (text: string, sendRequest: () => Promise<unknown>, recordTitle?: string) =>
      action.run('work', recordTitle, async () => {
        setPendingText(text)
        try {
          await sendRequest()
        } finally {
          setPendingText('')
        }
      }),
  }
}
