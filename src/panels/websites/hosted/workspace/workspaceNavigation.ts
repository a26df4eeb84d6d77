import { useState } from 'react'
import { useUnsavedInputTracker } from '../../../../kit/context/index.ts'
import { useStableCallback } from '../../../../kit/data/index.ts'
import type { OpenedRecord, SectionKey } from './sections.ts'

const DISCARD_QUESTION = 'Discard unsaved changes?'

export interface SectionView {
  section: SectionKey
  /** Changes on every navigation, so that selecting the same tab again remounts the section. */
  visit: number
  /** Identifies the generated draft that is opened in the section. Null if there is none. */
  jobId: string | number | null
}

/** Holds the section that is displayed. `onLeave` is called before another one opens. */
export function useOpenSection(onLeave: () => void) {
  const [view, setView] = useState<SectionView>({ section: 'overview', visit: 0, jobId: null })
  const unsavedInSection = useUnsavedInputTracker()
  return {
    view,
    unsavedInSection,
    openSection: (section: SectionKey, jobId: string | number | null = null) =>
      unsavedInSection.confirmLeave(() => {
        onLeave()
        setView({ section, visit: view.visit + 1, jobId })
      }, DISCARD_QUESTION),
  }
}

/**
 * Holds the record that is being edited in place of the sections. After a request, use the functions
 * that end with `IfOpen`: if the user has opened another record in the meantime, it stays open.
 */
export function useOpenedRecord() {
  const [record, setRecord] = useState<OpenedRecord | null>(null)
  const unsavedInput = useUnsavedInputTracker()
  /** Asks about unsaved input first. */
  const confirmAndClose = () => unsavedInput.confirmLeave(() => setRecord(null), DISCARD_QUESTION)
  return {
    record,
    unsavedInput,
    open: setRecord,
    confirmAndClose,
    confirmAndCloseIfOpen: useStableCallback((opened: OpenedRecord) => {
      if (opened === record) confirmAndClose()
    }),
    /** Doesn't ask about unsaved input. */
    closeIfOpen: (opened: OpenedRecord) =>
      setRecord((current) => (current === opened ? null : current)),
  }
}
