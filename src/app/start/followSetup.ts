/*
 * Reads the setup progress once at the start and again after each change event, and stores it in
 * the account.
 */
import { listen } from '../../lib/events.ts'
import { createClient } from '../../lib/http.ts'
import { createLatest } from '../../lib/latest.ts'
import { flag, number, record } from '../../lib/read.ts'
import type { Step } from './steps.ts'

const readSetup = record({ completed: number, total: number, dismissed: flag })

const request = createClient({ fallback: 'The setup’s progress could not be read.' })

/** Keeps up with how far the account’s setup is. */
export const followSetup: Step = ({ account }) => {
  const reads = createLatest()
  const read = async () => {
    // Taken before the request, so that a slow earlier answer can't overwrite a later one.
    const isNewest = reads.take()
    try {
      const { completed, total, dismissed } = await request('/api/getting-started', {
        timeoutMs: 15_000,
        read: readSetup,
      })
      // For example, 3 of 5 is pending, but 5 of 5 or a dismissed setup is over.
      const isPending = !dismissed && completed < total
      if (isNewest()) account.setState({ setup: isPending ? { completed, total } : 'over' })
    } catch {
      // A failed read leaves progress that is already known untouched.
      if (account.getState().setup === 'unknown') account.setState({ setup: 'over' })
    }
  }
  void read()
  return [reads.drop, listen('quorvin:getting-started-changed', () => void read())]
}
