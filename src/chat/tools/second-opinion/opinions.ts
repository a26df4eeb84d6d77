import { createStore } from 'zustand/vanilla'
import { useStore } from '../../../kit/data/index.ts'
import { requestSecondOpinion, type Opinion, type OpinionRequest } from './reviews.ts'

interface OpinionState {
  isBusy: boolean
  opinion: Opinion
  error: string | null
}

const NO_OPINION: OpinionState = {
  isBusy: false,
  opinion: { reviews: [], consensus: null },
  error: null,
}

/** Reviews by message ID. They are kept after the panel is closed, because they were paid for. */
const opinions = createStore<Readonly<Record<string, OpinionState>>>(() => ({}))

export const useSecondOpinion = (messageId: string): OpinionState =>
  useStore(opinions, (all) => all[messageId] ?? NO_OPINION)

/**
 * Asks other models to review an answer. Existing reviews are only replaced by new reviews, not by
 * an error.
 */
export async function askForSecondOpinion(
  messageId: string,
  request: OpinionRequest,
): Promise<void> {
  const { opinion: previousOpinion } = opinions.getState()[messageId] ?? NO_OPINION
  opinions.setState({ [messageId]: { isBusy: true, opinion: previousOpinion, error: null } })
  const opinion = await requestSecondOpinion(request)
  const [first] = opinion.reviews
  const hasFailed = opinion.reviews.every(({ error }) => error)
  const shouldKeepPrevious = hasFailed && (!first || previousOpinion.reviews.length > 0)
  opinions.setState({
    [messageId]: {
      isBusy: false,
      opinion: shouldKeepPrevious ? previousOpinion : opinion,
      error: shouldKeepPrevious
        ? (first?.error ?? 'None of the reviewers responded. Please try again.')
        : null,
    },
  })
}
