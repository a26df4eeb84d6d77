import { useState } from 'react'
import type { GeneratedKind } from './generatedDrafts.ts'
import {
  findUnfinishedJobId,
  setDraftUnfinished,
  useIsDraftUnfinished,
  type JobId,
} from './unfinishedDrafts.ts'

export type Generation = ReturnType<typeof useDraftGeneration>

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
  const isGenerating = useIsDraftUnfinished(section, displayedDraft.jobId)

  const showDraft = (jobId: JobId | null) => {
    setDisplayedDraft({ jobId })
    // The draft's card only finds out whether the draft is finished once it has loaded. Until then,
    // count it as unfinished, so that it's displayed again if the user closes the panel.
    if (jobId !== null) setDraftUnfinished(section, jobId, true)
  }
  return {
    section,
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
  }
}
