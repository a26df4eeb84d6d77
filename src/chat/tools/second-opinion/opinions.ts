import { createStore } from 'zustand/vanilla'
import { useStore } from '../../../kit/data/index.ts'
import { requestSecondOpinion, type Opinion, type OpinionRequest } from './reviews.ts'

interface Asked {
  isBusy: boolean
  opinion: Opinion
  error: string | null
}

const NOTHING: Asked = { isBusy: false, opinion: { reviews: [], consensus: null }, error: null }

/** Reviews by message ID. They are kept after the panel is closed, because they were paid for. */
const asked = createStore<Readonly<Record<string, Asked>>>(() => ({}))

export const useOpinion = (messageId: string): Asked =>
  useStore(asked, (all) => all[messageId] ?? NOTHING)

/** Existing reviews are only replaced by new reviews, not by an error. */
export async function askForOpinion(messageId: string, wanted: OpinionRequest): Promise<void> {
  const { opinion: before } = asked.getState()[messageId] ?? NOTHING
  asked.setState({ [messageId]: { isBusy: true, opinion: before, error: null } })
  const opinion = await requestSecondOpinion(wanted)
  const [first] = opinion.reviews
  const hasFailed = opinion.reviews.every(({ error }) => error)
  const isKept = hasFailed && (!first || before.reviews.length > 0)
  asked.setState({
    [messageId]: {
      isBusy: false,
      opinion: isKept ? before : opinion,
      error: isKept ? (first?.error ?? 'None of the reviewers responded. Please try again.') : null,
    },
  })
}
