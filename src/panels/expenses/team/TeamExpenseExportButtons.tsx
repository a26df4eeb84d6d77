import { Section } from '../../../kit/ui/index.ts'
import type { Period } from '../../../lib/period.ts'
import { ReceiptExports } from '../receipts/ReceiptExports.tsx'
import { ExportButtons } from '../share/ExportButtons.tsx'
import { exportTeamExpenses, type SubmissionId } from './team.ts'

interface TeamExportsProps {
  title: string
  period: Period
  /** Whose receipts to export. The CSV and PDF files don't depend on it. */
  receiptScope: 'personal' | 'team'
  /** Ids of the submissions to export. If empty, all submissions of the period are exported. */
  ids?: readonly SubmissionId[]
}

const NOTE = 'Temporary private download. PDF contains expense details, not original receipts.'
const NO_IDS: readonly SubmissionId[] = []

export function TeamExpenseExportButtons({
  title,
  period,
  receiptScope,
  ids = NO_IDS,
}: TeamExportsProps) {
  const scopeLabel = ids.length > 0 ? 'selected' : 'overview'
  return (
    <Section title={title} icon="download" toolGroup="expense">
      <ExportButtons
        // Remove the download link when the period or the selected submissions change.
        key={JSON.stringify([period, ids])}
        choices={[
          {
            label: `Export ${scopeLabel} CSV`,
            createFile: () => exportTeamExpenses('csv', period, ids),
          },
          { label: 'PDF expense report', createFile: () => exportTeamExpenses('pdf', period, ids) },
        ]}
        renderNote={() => NOTE}
      />
      <h4>Export receipt copies</h4>
      <ReceiptExports period={period} scope={receiptScope} submissionIds={ids} />
    </Section>
  )
}
