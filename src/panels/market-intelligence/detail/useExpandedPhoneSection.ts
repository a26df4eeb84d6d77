import { useState } from 'react'
import { useOnOpenRequestChange } from './useOnOpenRequestChange.ts'

export type PhoneSectionName = 'overview' | 'people' | 'research' | 'lead'

/**
 * Stores which section of a business is expanded on phones, and whether the people section shows the
 * people or the options for saving them. See `useExpandedSections` for the parameters.
 */
export function useExpandedPhoneSection(openRequestId: number, hasContactLookup: boolean) {
  const isPeopleSectionFirst = openRequestId > 0 || hasContactLookup
  const [expandedSection, setExpandedSection] = useState<PhoneSectionName | null>(
    isPeopleSectionFirst ? 'people' : 'overview',
  )
  const [areSaveOptionsOpen, setSaveOptionsOpen] = useState(false)
  useOnOpenRequestChange(openRequestId, () => {
    setExpandedSection('people')
    setSaveOptionsOpen(false)
  })
  return { expandedSection, setExpandedSection, areSaveOptionsOpen, setSaveOptionsOpen }
}
