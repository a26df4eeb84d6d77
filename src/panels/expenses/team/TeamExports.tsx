/*
 * Offers CSV, PDF and receipt copies for the given submissions, or for the overview if there are
 * none. The same period and ids go to all three.
 */
import { Section } from '../../../kit/ui/index.ts'
import type { Period } from '../../../lib/period.ts'
import { ReceiptExports } from '../receipts/ReceiptExports.tsx'
import { Exports } from '../share/Exports.tsx'
import { exportTeam, type SubmissionId } from './team.ts'

interface TeamExportsProps {
  title: string
  period: Period
  /**
   * Only chooses whose receipts are copied; CSV and PDF ignore it.
   */
  mine: boolean
  /** Without them, the whole overview. */
  ids?: readonly SubmissionId[]
}

const NOTE = 'Temporary private download. PDF contains expense details, not original receipts.'
/**
 * A shared constant, so the default is the same array on each render.
 */
const NONE: readonly SubmissionId[] = []

export function TeamExports({ title, period, mine, ids = NONE }: TeamExportsProps) {
  // An empty array counts as the overview, just like omitted ids.
  const which = ids.length > 0 ? 'selected' : 'overview'
  // A new period or selection changes the key, so React mounts `Exports` afresh and discards its
  // earlier state.
  return (
    <Section title={title} icon="download" family="expense">
      <Exports
        key={JSON.stringify([period, ids])}
        choices={[
          { label: `Export ${which} CSV`, make: () => exportTeam('csv', period, ids) },
          { label: 'PDF expense report', make: () => exportTeam('pdf', period, ids) },
        ]}
        note={() => NOTE}
      />
      <h4>Export receipt copies</h4>
      <ReceiptExports period={period} scope={mine ? 'personal' : 'team'} submissionIds={ids} />
    </Section>
  )
}
