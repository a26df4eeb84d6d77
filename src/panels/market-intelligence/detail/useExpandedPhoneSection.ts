import { useState } from 'react'
import { useNoticeClickTime, useResetSectionsOnReopen } from './openedFromNotice.ts'
import type { BusinessActions } from './useBusinessActions.ts'

export type PhoneSectionName = 'overview' | 'people' | 'research' | 'lead'

/**
 * Stores which section of a business is expanded on phones, and whether the people section shows
 * the people or the options for saving them.
 */
export function useExpandedPhoneSection({ business, runner }: BusinessActions) {
  // A notice about the people of this business opens its people section.
  const noticeClickTime = useNoticeClickTime(business.id)
  const isPeopleSectionFirst = noticeClickTime !== null || runner.hasContactLookupStatus
  const [expandedSection, setExpandedSection] = useState<PhoneSectionName | null>(
    isPeopleSectionFirst ? 'people' : 'overview',
  )
  const [isPeopleSavePreviewOpen, setPeopleSavePreviewOpen] = useState(false)
  useResetSectionsOnReopen(noticeClickTime, () => {
    setExpandedSection('people')
    setPeopleSavePreviewOpen(false)
  })
  return { expandedSection, setExpandedSection, isPeopleSavePreviewOpen, setPeopleSavePreviewOpen }
}
