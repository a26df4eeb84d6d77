import { useState } from 'react'
import type { UnsavedInputTracker } from '../../kit/context/index.ts'
import { useClock } from '../../kit/data/index.ts'
import { getScrollBehavior } from '../../kit/motion/index.ts'
import { Button, expandAncestorDetails } from '../../kit/ui/index.ts'

/**
 * Returns a message if a section with its own save button still has unsaved input after the rest of
 * the page was saved. It disappears once that input is saved or discarded.
 */
export function useUnsavedSectionMessage(inputTracker: UnsavedInputTracker | undefined) {
  const [isChecking, setChecking] = useState(false)
  const sectionName = useClock(isChecking ? 1000 : null, () =>
    isChecking && inputTracker?.hasUnsavedInput()
      ? getSectionName(inputTracker.getFirstUnsavedSection())
      : null,
  )
  // Stop, so that text that is typed later doesn't show the message again.
  if (isChecking && !sectionName) setChecking(false)
  return {
    unsavedSectionMessage: sectionName && inputTracker && (
      <UnsavedSectionMessage name={sectionName} inputTracker={inputTracker} />
    ),
    /** Call this after each save. The message is only shown if the save was successful. */
    handleSaveEnd: (wasSuccessful: boolean) => setChecking(wasSuccessful),
  }
}

interface UnsavedSectionProps {
  name: string
  inputTracker: UnsavedInputTracker
}

const UnsavedSectionMessage = ({ name, inputTracker }: UnsavedSectionProps) => (
  <>
    <Button
      tone="quiet"
      size="small"
      className="qv-profile-link"
      onClick={() => expandAndScrollToSectionEnd(inputTracker.getFirstUnsavedSection())}
    >
      {name}
    </Button>{' '}
    still has unsaved changes.
  </>
)

const getSectionName = (section: HTMLElement | null) =>
  section?.querySelector('.qv-section-title > span')?.textContent || 'This page'

/** Scrolls to the end of a section, where its own save button is. */
function expandAndScrollToSectionEnd(section: HTMLElement | null) {
  if (!section) return
  expandAncestorDetails(section.lastElementChild)
  section.querySelector('summary')?.focus({ preventScroll: true })
  section.scrollIntoView({ block: 'end', behavior: getScrollBehavior() })
}
