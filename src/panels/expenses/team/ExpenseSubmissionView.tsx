/*
 * Loads one submission by id and shows its totals, its entries and, depending on its state, ways
 * to export or withdraw it. The export needs the status to be "submitted", while the withdrawal
 * depends on the `can_withdraw` flag in the loaded record. `isMine` and `isOwner` don't change
 * what is loaded; they choose scopes and wording. After a withdrawal the view only reports back
 * through `onWithdrawn` and leaves it to the parent to decide what is shown next.
 */
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { useLoadRecord } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  InlineConfirmation,
  HelpPopover,
  HintText,
  RecordOrStatus,
  Table,
  type Column,
} from '../../../kit/ui/index.ts'
import type { Period } from '../../../lib/period.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { formatDate, formatDateTime } from '../../../lib/time.ts'
import { periodQuery } from '../expenses.ts'
import { ReceiptLinks } from '../receipts/ReceiptPreview.tsx'
import {
  formatSubmittedAmount,
  GUIDANCE,
  isStillSubmitted,
  loadExpenseSubmission,
  withdrawExpenseSubmission,
  type SubmissionId,
  type SubmittedEntry,
} from './team.ts'
import { TeamExpenseExportButtons } from './TeamExpenseExportButtons.tsx'
import { CurrencyTotals } from './CurrencyTotals.tsx'

interface SubmissionViewProps {
  id: SubmissionId
  period: Period
  /**
   * Selects the `submissions` or `team` scope for the assistant and `personal` or `team` receipts
   * for the export.
   */
  isMine: boolean
  isOwner: boolean
  /**
   * Runs after the withdrawal request has succeeded, not when the user merely confirms.
   */
  onWithdrawn: () => void
}

/** Shows expenses that were submitted to Finance together, as they were at that time. */
export function ExpenseSubmissionView({
  id,
  period,
  isMine,
  isOwner,
  onWithdrawn,
}: SubmissionViewProps) {
  // The key holds just the id because the request takes no other input. The period is used for the
  // assistant's filters and for the exports, not for loading.
  const detail = useLoadRecord(['submission', id], (signal) => loadExpenseSubmission(id, signal), {
    reloadOn: ['budget'],
  })
  usePanelAdapter({
    view: 'expense_submission',
    selected: { submission_id: id },
    filters: { period: periodQuery(period), scope: isMine ? 'submissions' : 'team' },
    loading: detail.loading,
    guidance: GUIDANCE,
  })
  // Both flags are needed: an owner who opens a team member's submission gets the second text,
  // since there the sender is the one who resubmits.
  const withdrawalEffect =
    isMine && isOwner
      ? 'Your current expenses remain included automatically in Team Expenses.'
      : 'The sender can then correct and resubmit.'
  return (
    <RecordOrStatus loadState={detail}>
      {({ submission, totals, entries, receipt_notice, can_withdraw }) => (
        <section className="qv-expense-team" aria-label={submission.title}>
          <h3>{submission.title}</h3>
          <HintText>
            Submission #{id} · {submission.submitted_by_name} ·{' '}
            {formatDateTime(submission.submitted_at)} · {titleCaseKey(submission.status)}
          </HintText>
          {/* The categories are in the table below, so leave them out here. */}
          <CurrencyTotals totals={totals.map((total) => ({ ...total, by_category: {} }))} />
          <Table
            label="Submitted expenses"
            entries={entries}
            columns={isStillSubmitted(submission) ? WITH_RECEIPTS : COLUMNS}
            getName={getVendorName}
          />
          <HelpPopover expandsInPlace title="About this submission">
            <HintText>
              {receipt_notice} This submission does not indicate approval or reimbursement.
            </HintText>
          </HelpPopover>
          {isStillSubmitted(submission) && (
            <TeamExpenseExportButtons
              title="Export this submission"
              period={period}
              receiptScope={isMine ? 'personal' : 'team'}
              ids={[id]}
            />
          )}
          {can_withdraw && (
            <InlineConfirmation
              question={`Remove this submission from the active team overview? Its history is kept. ${withdrawalEffect} This does not reverse any reimbursement outside Quorvin.`}
              confirmLabel="Confirm withdrawal"
              recordName={submission.title}
              onConfirm={async () => {
                // Awaited first, so that a rejected request skips `onWithdrawn` and the submission
                // stays open.
                await withdrawExpenseSubmission(id)
                onWithdrawn()
              }}
              trigger={(button) => <Button {...button}>Withdraw submission</Button>}
            />
          )}
        </section>
      )}
    </RecordOrStatus>
  )
}

/**
 * Uses `||` so that an empty vendor gets the placeholder too. The table takes its row names from
 * here as well, so they match the first column.
 */
const getVendorName = ({ vendor }: SubmittedEntry) => vendor || 'Vendor not recorded'

const getSubmittedEntryColumns = (hasReceipts: boolean): Column<SubmittedEntry>[] => [
  {
    name: 'Date / vendor',
    cell: getVendorName,
    note: ({ transaction_date }) => <HintText>{formatDate(transaction_date)}</HintText>,
  },
  {
    name: 'Category / project',
    cell: ({ category }) => category,
    // An empty tag is returned as it is, and React renders nothing for an empty string.
    note: ({ project_tag }) => project_tag && <HintText>Project: {project_tag}</HintText>,
  },
  {
    name: 'Notes',
    cell: ({ description }) => description || '—',
    // Receipt links need both the variant with receipts and at least one id. The badge appears in
    // either variant.
    note: ({ receipt_ids, needs_review }) => (
      <>
        {hasReceipts && receipt_ids.length > 0 && <ReceiptLinks ids={receipt_ids} />}
        {needs_review && <Badge tone="warning">Needs review</Badge>}
      </>
    ),
  },
  { name: 'Amount', cell: formatSubmittedAmount, align: 'end' },
]
/**
 * Both variants are built once, when the module loads, so the table gets the same arrays on each
 * render. They have to stay below `getSubmittedEntryColumns`, which is called right here; the
 * component above can still use them because it runs later.
 */
const COLUMNS = getSubmittedEntryColumns(false)
const WITH_RECEIPTS = getSubmittedEntryColumns(true)
