import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { requestSecondOpinion, type Opinion, type OpinionRequest } from './reviews.ts'

interface Asked {
  isBusy: boolean
  opinion: Opinion
  error: string | null
}

const NOTHING: Asked = { isBusy: false, opinion: { reviews: [], consensus: null }, error: null }

/** What was said about each answer, by its message. It was paid for, so it outlives the panel. */
const asked = createStore<Readonly<Record<string, Asked>>>(() => ({}))

export const useOpinion = (messageId: string): Asked =>
  useStore(asked, (all) => all[messageId] ?? NOTHING)

export async function askForOpinion(messageId: string, wanted: OpinionRequest): Promise<void> {
  asked.setState({ [messageId]: { ...NOTHING, isBusy: true } })
  const opinion = await requestSecondOpinion(wanted)
  const error = opinion.reviews.length > 0 ? null : 'No reviewer has answered. Please try again.'
  asked.setState({ [messageId]: { isBusy: false, opinion, error } })
}

/** Others can be asked about it. */
export const dropOpinion = (messageId: string): void => asked.setState({ [messageId]: NOTHING })
