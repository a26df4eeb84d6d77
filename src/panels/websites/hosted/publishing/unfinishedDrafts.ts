import { createStore } from 'zustand/vanilla'
import { useStore } from '../../../../kit/data/index.ts'

/** Identifies the job that generates a draft, and thereby the draft. */
export type JobId = string | number

/**
 * Drafts that were still being generated when the user last saw them, newest first. They are
 * displayed again when the user returns to their section. A section is identified by its site and
 * kind, for example "12 blog".
 */
const store = createStore<{ drafts: readonly { section: string; jobId: JobId }[] }>(() => ({
  drafts: [],
}))

/** Returns the latest unfinished draft of a section, or null if there is none. */
export const findUnfinishedJobId = (section: string): JobId | null =>
  store.getState().drafts.find((draft) => draft.section === section)?.jobId ?? null

export const useIsDraftUnfinished = (section: string, jobId: JobId | null): boolean =>
  useStore(store, ({ drafts }) =>
    drafts.some((draft) => draft.section === section && draft.jobId === jobId),
  )

export const setDraftUnfinished = (section: string, jobId: JobId, isUnfinished: boolean) =>
  store.setState(({ drafts }) => {
    const otherDrafts = drafts.filter((draft) => draft.section !== section || draft.jobId !== jobId)
    return { drafts: isUnfinished ? [{ section, jobId }, ...otherDrafts] : otherDrafts }
  })
