import type { ComponentProps } from 'react'
import { EmptyState } from '../../../../kit/ui/index.ts'
import type { CleanupCommand } from './cleanup.ts'
import { CleanupBatchApproval } from './CleanupBatchApproval.tsx'
import { CleanupGroupsReview } from './CleanupGroupsReview.tsx'

interface CleanupStageProps extends ComponentProps<typeof CleanupGroupsReview> {
  onCommand: (command: CleanupCommand) => void
}

/** Shows what the user has to do next: select groups of emails, or approve moving them. */
export function CleanupStage({ onCommand, ...reviewProps }: CleanupStageProps) {
  const { actionRunner, detail } = reviewProps
  const { run: cleanup, groups } = detail
  if (cleanup.status === 'approval')
    return (
      <CleanupBatchApproval cleanup={cleanup} actionRunner={actionRunner} onCommand={onCommand} />
    )
  // Once a batch is completed, the user can continue with the remaining groups.
  const canSelectGroups = cleanup.status === 'review' || cleanup.status === 'completed'
  if (canSelectGroups && groups.length > 0)
    return <CleanupGroupsReview key={`${cleanup.id} ${cleanup.review_token}`} {...reviewProps} />
  if (cleanup.status === 'review')
    return (
      <EmptyState
        icon="mail"
        title="No emails to group"
        text="This folder had no eligible messages in the scan. Cancel this scan to choose another folder."
      />
    )
  return null
}
