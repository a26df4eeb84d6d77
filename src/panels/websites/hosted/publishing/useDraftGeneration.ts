import { useState } from 'react'
import type { GeneratedKind } from './jobs.ts'

export type Generation = ReturnType<typeof useDraftGeneration>

type JobId = string | number

/**
 * Drafts that were still being generated when the user last saw them, newest first. They are
 * displayed again when the user returns to their section.
 */
let unfinishedDrafts: readonly { section: string; id: JobId }[] = []

/**
 * Holds the state of the form for generating a draft in one section, and of the draft that is
 * displayed there.
 */
export function useDraftGeneration(
  siteId: number,
  kind: GeneratedKind,
  openJobId: JobId | null = null,
) {
  const section = `${siteId} ${kind}`
  const [isOpen, setOpen] = useState(false)
  /**
   * The displayed draft. It's wrapped in an object, so that opening the same draft again still
   * changes the state and scrolls the draft into view.
   */
  const [job, setJob] = useState({ id: openJobId ?? findUnfinishedDraftJobId(section) })
  const [isGenerating, setGenerating] = useState(false)
  /** Adds the draft to the section's unfinished drafts, or removes it from them. */
  const setDraftUnfinished = (id: JobId | null, isUnfinished: boolean) => {
    if (id === null) return
    const otherDrafts = unfinishedDrafts.filter(
      (draft) => draft.section !== section || draft.id !== id,
    )
    unfinishedDrafts = isUnfinished ? [{ section, id }, ...otherDrafts] : otherDrafts
  }
  const showGeneratedDraft = (jobId: JobId | null) => {
    setJob({ id: jobId })
    setGenerating(false)
    // Remember the draft now, because a closed panel may be unmounted before it displays the draft.
    setDraftUnfinished(jobId, true)
  }
  return {
    kind,
    isOpen,
    toggle() {
      setOpen(!isOpen)
      if (!isGenerating) showGeneratedDraft(findUnfinishedDraftJobId(section))
    },
    job,
    showDraft: showGeneratedDraft,
    /**
     * Stops displaying a finished draft, and displays the section's latest unfinished draft
     * instead, if there is one. Does nothing if another draft is displayed by now.
     */
    finishDraft: (id: JobId) =>
      setJob((now) => (now.id === id ? { id: findUnfinishedDraftJobId(section) } : now)),
    /** Whether the displayed draft is still being generated. */
    isGenerating,
    setGenerating(isRunning: boolean) {
      setGenerating(isRunning)
      setDraftUnfinished(job.id, isRunning)
    },
  }
}

const findUnfinishedDraftJobId = (section: string): JobId | null =>
  unfinishedDrafts.find((draft) => draft.section === section)?.id ?? null
