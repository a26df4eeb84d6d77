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
    // The draft's card calls `reportGenerating` as soon as it knows whether the draft is finished.
    setGenerating(false)
    // Remember the draft now, because a closed panel may be unmounted before it displays the card.
    if (jobId !== null) rememberUnfinishedDraft(section, jobId)
  }
  return {
    kind,
    /** Whether the form is open. */
    isOpen,
    toggleForm() {
      setOpen(!isOpen)
      // Remove a finished draft below the form, and show the latest unfinished one instead, if there
      // is one.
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
    reportGenerating(jobId: JobId, isRunning: boolean) {
      setGenerating(isRunning)
      if (isRunning) rememberUnfinishedDraft(section, jobId)
      else forgetDraft(section, jobId)
    },
  }
}

function rememberUnfinishedDraft(section: string, jobId: JobId) {
  forgetDraft(section, jobId)
  unfinishedDrafts = [{ section, jobId }, ...unfinishedDrafts]
}

function forgetDraft(section: string, jobId: JobId) {
  unfinishedDrafts = unfinishedDrafts.filter(
    (draft) => draft.section !== section || draft.jobId !== jobId,
  )
}

const findUnfinishedJobId = (section: string): JobId | null =>
  unfinishedDrafts.find((draft) => draft.section === section)?.jobId ?? null
