import type { RoutineRun } from './routines.ts'

interface Row {
  requirement: string
  verdict: 'conforms' | 'does_not_conform' | 'cannot_verify' | 'clarification_needed'
  wanted: string
  found: string | null
  basis: string
  next?: string
}

const ROWS: Row[] = [
  {
    requirement: 'A bundle of shingles costs $94.',
    verdict: 'does_not_conform',
    wanted: 'Shingles, 94, bundle',
    found: 'Shingles, 99, bundle',
    basis: 'The order asks for five dollars more than was agreed.',
    next: 'Ask Northyard for the agreed price before the order goes out.',
  },
  {
    requirement: 'Zinc flashing costs $12.50 a piece.',
    verdict: 'does_not_conform',
    wanted: 'Zinc flashing, USD 12.50, piece',
    found: 'Flashing, 14, piece',
    basis: 'The price is higher, and the order doesn’t say which metal it means.',
    next: 'Name zinc in the order.',
  },
  {
    requirement: 'Copper nails come in boxes.',
    verdict: 'conforms',
    wanted: 'Copper nails, 18, box',
    found: 'Nails, copper, 2 boxes',
    basis: 'Unit and metal are the same.',
  },
  {
    requirement: 'Ridge tiles are of clay.',
    verdict: 'cannot_verify',
    wanted: 'Clay ridge tiles, EUR 4.20, piece',
    found: null,
    basis: 'The order has no ridge tiles.',
    next: 'Check whether the roof needs them.',
  },
  {
    requirement: 'Everything arrives within three working days.',
    verdict: 'clarification_needed',
    wanted: 'Delivery within three working days',
    found: 'Delivery by the end of the week',
    basis: 'It depends on the day of the order.',
    next: 'Agree on a day.',
  },
]

const evidence = (quote: string | null, page: number) =>
  quote === null
    ? {}
    : {
        pages: [page],
        evidence_ids: [`ev-${page}`],
        quote,
        anchor_status: 'exact_match',
        rectangle_count: 1,
      }

/** Where nothing differs, all that a run has looked at is what it is named after. */
const rowsOf = ({ significance, title, summary }: RoutineRun): readonly Row[] =>
  significance === 'major'
    ? ROWS
    : [
        {
          requirement: title ?? '',
          verdict: 'conforms',
          wanted: title ?? '',
          found: summary,
          basis: 'Both say the same.',
        },
      ]

/** What the target says otherwise than was agreed. */
export const deviationsOf = (run: RoutineRun) =>
  rowsOf(run).flatMap(({ verdict, found: quote }) =>
    quote && verdict === 'does_not_conform' ? [{ quote, severity: 'medium' as const }] : [],
  )

/** What was wanted and what was found, row by row. */
export function matrixOf(compared: RoutineRun) {
  const { id: run } = compared
  const rows = rowsOf(compared)
  const isMajor = rows === ROWS
  const count = (verdict: Row['verdict']) => rows.filter((row) => row.verdict === verdict).length
  return {
    verification_mode: 'reviewer_confirmation',
    matrix_hash: `b7f04c19e2a85d${run}`,
    counts: {
      matrix_rows: rows.length,
      excluded_requirements: isMajor ? 2 : 0,
      target_evidence: rows.filter(({ found }) => found).length,
      conforms: count('conforms'),
      does_not_conform: count('does_not_conform'),
      cannot_verify: count('cannot_verify'),
      clarification_needed: count('clarification_needed'),
    },
    requirements: rows.map((_, at) => ({
      requirement_uuid: `req-${at + 1}`,
      source_task_key: 'read_prices_1',
    })),
    coverage: {
      units_total: isMajor ? 3 : 1,
      units_with_retained_items: isMajor ? 2 : 1,
      units_without_retained_items: isMajor ? 1 : 0,
      row_attribution: { rows: { 'row-1': { label: 'Full-document review' } } },
    },
    ...(isMajor ? REMARKS : { limitations: [], code_advisories: [] }),
    matrix_rows: rows.map(({ requirement, verdict, wanted, found, basis, next }, at) => ({
      matrix_row_uuid: `row-${at + 1}`,
      requirement_uuid: `req-${at + 1}`,
      requirement_text: requirement,
      final_verdict: verdict,
      final_severity: 'medium',
      reference_evidence: evidence(wanted, 1),
      target_evidence: evidence(found, at + 1),
      target_statement: found ?? '',
      verification_explanation: basis,
      review_check_id: `check-${at + 1}`,
      verification_receipt_uuid: `receipt-${at + 1}`,
      recommended_action: next ?? null,
    })),
  }
}

const REMARKS = {
  limitations: ['The price list has no page numbers: its sheet counts as one page.'],
  code_advisories: [
    {
      advisory_uuid: 'advisory-1',
      code_family: 'irc',
      potential_severity: 'medium',
      advisory_text: 'Many places ask for a drip edge under asphalt shingles.',
      recommended_action: 'Ask the city which edition holds.',
      provenance_class: 'training_knowledge',
    },
  ],
}
