import { useState } from 'react'
import type { GeneratedKind } from './generatedDrafts.ts'

export type Generation = ReturnType<typeof useDraftGeneration>

/** Identifies the job that generates a draft, and thereby the draft. */
type JobId = string | number

/**
 * Drafts that were still being generated when the user last saw them, newest first. They are
 * displayed again when the user returns to their section.
 */
let unfinishedDrafts: readonly { section: string; jobId: JobId }[] = []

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
  const [displayedDraft, setDisplayedDraft] = useState({
    jobId: openJobId ?? findUnfinishedJobId(section),
  })
  const [isGenerating, setGenerating] = useState(false)

  const showDraft = (jobId: JobId | null) => {
    setDisplayedDraft({ jobId })
    setGenerating(false)
    // Remember the draft now, because a closed panel may be unmounted before it displays the draft.
    // The draft's card calls `reportGenerating` as soon as it knows whether the draft is finished.
    markDraftUnfinished(section, jobId, true)
  }
  return {
    kind,
    /** Whether the form is open. */
    isOpen,
    toggle() {
      setOpen(!isOpen)
      if (!isGenerating) showDraft(findUnfinishedJobId(section))
    },
    displayedDraft,
    showDraft,
    /**
     * Stops displaying a finished draft, and displays the section's latest unfinished draft
     * instead, if there is one. Does nothing if another draft is displayed by now.
     */
    finishDraft: (jobId: JobId) =>
      setDisplayedDraft((now) =>
        now.jobId === jobId ? { jobId: findUnfinishedJobId(section) } : now,
      ),
    /** Whether the displayed draft is still being generated. */
    isGenerating,
    reportGenerating(isRunning: boolean) {
      setGenerating(isRunning)
      markDraftUnfinished(section, displayedDraft.jobId, isRunning)
    },
  }
}

/** Adds a draft to the unfinished drafts, or removes it from them. */
function markDraftUnfinished(section: string, jobId: JobId | null, isUnfinished: boolean) {
  if (jobId === null) return
  const otherDrafts = unfinishedDrafts.filter(
    (draft) => draft.section !== section || draft.jobId !== jobId,
  )
  unfinishedDrafts = isUnfinished ? [{ section, jobId }, ...otherDrafts] : otherDrafts
}

const findUnfinishedJobId = (section: string): JobId | null =>
  unfinishedDrafts.find((draft) => draft.section === section)?.jobId ?? null
