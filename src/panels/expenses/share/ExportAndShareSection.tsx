import { HintText, Section } from '../../../kit/ui/index.ts'
import { formatPeriodName, type Period } from '../../../lib/period.ts'
import { exportExpenseEntries, getMinutesUntilExpiry, type EntryExport } from '../expenses.ts'
import { ReceiptExports } from '../receipts/ReceiptExports.tsx'
import { ExportButtons } from './ExportButtons.tsx'

interface ExportShareProps {
  period: Period
  selectedIds: readonly number[]
  /** The "Export & share" section opens each time this number increases. */
  openSignal: number
}

/** Section that exports the entries as CSV, and copies of their receipts. */
export function ExportAndShareSection({ period, selectedIds, openSignal }: ExportShareProps) {
  const count = selectedIds.length
  return (
    <Section
      title="Export & share"
      icon="download"
      hint={count > 0 ? `${count} selected` : undefined}
      toolGroup="expense"
      openSignal={openSignal}
    >
      <ExportButtons<EntryExport>
        status="Preparing CSV…"
        choices={[
          { label: 'Export period CSV', createFile: () => exportExpenseEntries(period) },
          ...(count > 0
            ? [
                {
                  label: `Export selected (${count})`,
                  createFile: () => exportExpenseEntries(period, selectedIds),
                },
              ]
            : []),
        ]}
        getTextAfterCount={() => 'entries'}
        renderNote={(exportedFile) =>
          `Download within ${getMinutesUntilExpiry(exportedFile)} minutes. Native expenses use USD; recorded provider currencies are preserved. CSV contains expense details; receipt images are not included.`
        }
      />
      <HintText>
        {formatPeriodName(period)}. Period export includes every matching entry, including those
        beyond this list.
      </HintText>
      <h4>Export receipt copies</h4>
      <ReceiptExports period={period} scope="personal" ids={selectedIds} />
    </Section>
  )
}
