import { useState } from 'react'
import { useStableCallback, type Action } from '../../../../kit/data/index.ts'
import { Button, Toolbar } from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import {
  getCleanupBatch,
  NO_CHOICES,
  type BatchDefaults,
  type CleanupBatchRequest,
  type CleanupMailbox,
} from './batch.ts'
import { CleanupBatchForm } from './CleanupBatchForm.tsx'
import { CleanupGroupCard } from './CleanupGroupCard.tsx'
import { CleanupPagination } from './CleanupPagination.tsx'
import type { CleanupDetail } from './cleanup.ts'

interface GroupsReviewProps {
  detail: CleanupDetail
  page: number
  onPage: (page: number) => void
  loadingPage: boolean
  mailbox: CleanupMailbox
  batchDefaults: BatchDefaults
  onBatchDefaultsChange: (batchDefaults: BatchDefaults) => void
  actionRunner: Action
  onPrepare: (batch: CleanupBatchRequest) => void
}

/**
 * Lists the emails that a scan of a folder has found, in groups. The user selects the groups to
 * clean up, emails to keep, and a destination. Together, these are a batch.
 */
export function CleanupGroupsReview({
  detail,
  page,
  onPage,
  loadingPage,
  mailbox,
  batchDefaults,
  onBatchDefaultsChange,
  actionRunner,
  onPrepare,
}: GroupsReviewProps) {
  const { folders, permissions, configuredFolders } = mailbox
  /** The selected groups and exceptions. Groups without their own action use `batchDefaults`. */
  const [choices, setChoices] = useState(NO_CHOICES)
  const [expandedGroupKey, setExpandedGroupKey] = useState<string | null>(null)
  const toggleGroup = useStableCallback((groupKey: string) =>
    setExpandedGroupKey(expandedGroupKey === groupKey ? null : groupKey),
  )
  const batch = getCleanupBatch(choices, batchDefaults, permissions, configuredFolders)
  const selectedEmailsText = formatCountWithNoun(batch.count, 'email')

  return (
    <>
      <Toolbar className="qv-mailbox-toolbar">
        <span role="status">{selectedEmailsText} selected</span>
        <Button
          tone="quiet"
          size="small"
          onClick={() => setChoices((current) => ({ ...current, selectedGroups: {} }))}
        >
          Clear selection
        </Button>
      </Toolbar>
      {detail.groups.map((group) => {
        const isExpanded = group.key === expandedGroupKey
        return (
          <CleanupGroupCard
            key={group.key}
            group={group}
            cleanup={detail.run}
            isSelected={group.key in choices.selectedGroups}
            override={choices.overrides[group.key]}
            isExpanded={isExpanded}
            // Collapsed groups get a constant, so that they don't re-render when this changes.
            keptEmails={isExpanded ? choices.keptEmails : NO_CHOICES.keptEmails}
            changeChoices={setChoices}
            defaultAction={batchDefaults.action}
            permissions={permissions}
            folders={folders}
            disabled={actionRunner.busy}
            onToggle={toggleGroup}
          />
        )
      })}
      <CleanupPagination
        label="Groups"
        page={page}
        hasMore={detail.more}
        buttonTexts={['Previous groups', 'More groups']}
        disabled={actionRunner.busy || loadingPage}
        onChange={onPage}
      />
      <CleanupBatchForm
        batchDefaults={batchDefaults}
        onBatchDefaultsChange={onBatchDefaultsChange}
        mailbox={mailbox}
        actionRunner={actionRunner}
        selectedEmailsText={selectedEmailsText}
        canPrepare={batch.count > 0 && batch.isValid}
        onPrepare={() => onPrepare(batch.requestBody)}
      />
    </>
  )
}
