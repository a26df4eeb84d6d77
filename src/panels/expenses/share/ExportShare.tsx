import { Hint, Section } from '../../../kit/ui/index.ts'
import { periodName, type Period } from '../../../lib/period.ts'
import { exportEntries, minutesLeft, type EntryExport } from '../expenses.ts'
import { ReceiptExports } from '../receipts/ReceiptExports.tsx'
import { Exports } from './Exports.tsx'

interface ExportShareProps {
  period: Period
  selected: readonly number[]
  /** Opens it each time this grows. */
  request: number
}

/** The ways in which entries leave the panel. */
export function ExportShare({ period, selected, request }: ExportShareProps) {
  const count = selected.length
  return (
    <Section
      title="Export & share"
      icon="download"
      hint={count > 0 ? `${count} selected` : undefined}
      family="expense"
      openRequest={request}
    >
      <Exports<EntryExport>
        status="Preparing CSV…"
        choices={[
          { label: 'Export period CSV', make: () => exportEntries(period) },
          ...(count > 0
            ? [
                {
                  label: `Export selected (${count})`,
                  make: () => exportEntries(period, selected),
                },
              ]
            : []),
        ]}
        link={() => 'entries'}
        note={(made) =>
          `Download within ${minutesLeft(made)} minutes. Native expenses use USD; recorded provider currencies are preserved. CSV contains expense details; receipt images are not included.`
        }
      />
      <Hint>
        {periodName(period)}. Period export includes every matching entry, including those beyond
        this list.
      </Hint>
      <h4>Export receipt copies</h4>
      <ReceiptExports period={period} scope="personal" ids={selected} />
    </Section>
  )
}
