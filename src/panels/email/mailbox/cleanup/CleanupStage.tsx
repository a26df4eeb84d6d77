import type { ComponentProps } from 'react'
import { EmptyState } from '../../../../kit/ui/index.ts'
import type { Control } from './cleanup.ts'
import { CleanupBatchApproval } from './CleanupBatchApproval.tsx'
import { CleanupGroupsReview } from './CleanupGroupsReview.tsx'

interface CleanupStageProps extends ComponentProps<typeof CleanupGroupsReview> {
  onControl: (action: Control) => void
}

/** Shows what the user has to do next: select groups of emails, or approve moving them. */
export function CleanupStage({ onControl, ...reviewProps }: CleanupStageProps) {
  const { action, detail } = reviewProps
  const { run, groups } = detail
  switch (run.status) {
    case 'approval':
      return <CleanupBatchApproval run={run} action={action} onControl={onControl} />
    case 'review':
    case 'completed':
      if (groups.length > 0)
        return <CleanupGroupsReview key={`${run.id} ${run.review_token}`} {...reviewProps} />
      if (run.status === 'completed') return null
      return (
        <EmptyState
          icon="mail"
          title="No emails to group"
          text="This folder had no eligible messages in the scan. Cancel this scan to choose another folder."
        />
      )
    default:
      return null
  }
}
