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
    /** `record` is the title of the record to name in an error message. */
    runWithText: (text: string, sendRequest: () => Promise<unknown>, record?: string) =>
      action.run('work', record, async () => {
        setPendingText(text)
        try {
          await sendRequest()
        } finally {
          setPendingText('')
        }
      }),
  }
}
