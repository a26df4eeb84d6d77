import { listen } from '../../lib/events.ts'
import { createClient } from '../../lib/http.ts'
import { createLatest } from '../../lib/latest.ts'
import type { Step } from './steps.ts'

interface SetupStatus {
  completed?: number
  total?: number
  dismissed?: boolean
}

const request = createClient({ fallback: 'The setup’s progress could not be read.' })

/** Keeps up with how far the account’s setup is. */
export const followSetup: Step = ({ account }) => {
  const reads = createLatest()
  const read = async () => {
    const isNewest = reads.take()
    try {
      const {
        completed = 0,
        total = 0,
        dismissed,
      } = await request<SetupStatus>('/api/getting-started', { timeoutMs: 15_000 })
      const isPending = !dismissed && completed < total
      if (isNewest()) account.setState({ setup: isPending ? { completed, total } : 'over' })
    } catch {
      if (account.getState().setup === 'unknown') account.setState({ setup: 'over' })
    }
  }
  void read()
  return [reads.drop, listen('quorvin:getting-started-changed', () => void read())]
}
