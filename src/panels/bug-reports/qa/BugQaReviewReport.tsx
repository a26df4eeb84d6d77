/*
 * Shows a filterable summary of bug report reviews, with the hook that loads its data. The hook
 * owns the filters and the loaded report, and the component receives the hook's whole result as a
 * prop, so the hook has to be called by a component above it. Changing a filter or clicking a
 * pattern chip writes to `query`. That changes the key of the load, and the new result flows back
 * into the figures, chips and rows.
 */
import { useState } from 'react'
import { bindFields, useLoad } from '../../../kit/data/index.ts'
import {
  Button,
  Chip,
  Chips,
  FieldGrid,
  List,
  Row,
  Section,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import { ALL_REVIEWS, loadBugReviewReport, VERDICTS } from './reviews.ts'

interface ReviewReportProps {
  report: ReturnType<typeof useQaReviewReport>
  onOpenBug: (bugId: number) => void
}

/**
 * Apart from `all`, which `loadBugReviewReport` turns into "no filter", these values are sent to
 * the server unchanged as `status`.
 */
const HUMAN_STATUSES = [
  { value: 'all', label: 'All human statuses' },
  { value: 'open', label: 'Open' },
  { value: 'triaged', label: 'Triaged' },
  { value: 'sent', label: 'Sent' },
  { value: 'closed', label: 'Closed' },
]

/**
 * Summary of the AI model's reviews of bug reports. Reserves its space while the reviews load.
 * Renders nothing if the user isn't allowed to see them, or if they couldn't be loaded.
 */
export function BugQaReviewReport({ report, onOpenBug }: ReviewReportProps) {
  const { query, setQuery, load } = report
  const { counts, patterns = [], reviews = [] } = load.data ?? {}
  // `counts` is missing in two cases: nothing has arrived yet, or the load has ended without
  // usable data. Only the first one keeps the section on screen, with its filters but without
  // figures.
  if (!counts && !load.loading) return null
  // Each field passes only its own part of the query, which is merged into the current one, so
  // changing the date doesn't reset the chosen verdict.
  const field = bindFields(query, (part) => setQuery((current) => ({ ...current, ...part })))
  // The options come from the patterns of the loaded report, which may itself be filtered. The
  // selected subsystem is added so that the select field still has an option for its value if no
  // pattern mentions it. Empty names and `all` are removed, because `all` gets its own option
  // below.
  const subsystems = [
    ...new Set([...patterns.map(({ subsystem }) => subsystem), query.likely_subsystem]),
  ].filter((subsystem) => subsystem && subsystem !== 'all')
  // A verdict or status that has no reviews can be absent from the dictionaries, so it is shown as
  // 0 instead of "undefined".
  const figures = counts && [
    `${counts.total} captured`,
    `${counts.verdicts['confirmed_product_defect'] ?? 0} defects`,
    `${counts.verdicts['expected_behavior'] ?? 0} expected`,
    `${counts.verdicts['insufficient_evidence'] ?? 0} uncertain`,
    `${counts.statuses['open'] ?? 0} open`,
  ]
  return (
    <Section
      title="Live Review Reports"
      className="qv-section-quiet qv-qa-summary"
      hint={figures?.join(' · ')}
      hidesTitleFromAssistant
    >
      <FieldGrid columns={3}>
        <SelectField
          label="Reviewer verdict"
          options={[{ value: 'all', label: 'All reviewer verdicts' }, ...VERDICTS]}
          {...field('review_verdict')}
          assistantFieldName="qaVerdictFilter"
        />
        <SelectField
          label="Subsystem"
          options={[
            { value: 'all', label: 'All subsystems' },
            ...subsystems.map((subsystem) => ({ value: subsystem, label: subsystem })),
          ]}
          {...field('likely_subsystem')}
          assistantFieldName="qaSubsystemFilter"
        />
        <SelectField
          label="Human status"
          options={HUMAN_STATUSES}
          {...field('status')}
          assistantFieldName="qaStatusFilter"
        />
        <TextField
          type="date"
          label="Review date from"
          {...field('date_from')}
          assistantFieldName="qaDateFrom"
        />
        <TextField
          type="date"
          label="Review date to"
          {...field('date_to')}
          assistantFieldName="qaDateTo"
        />
      </FieldGrid>
      {patterns.length > 0 && (
        <Chips>
          {patterns.slice(0, 8).map(({ subsystem, file_pointer: filePointer, count }) => (
            <Chip
              key={`${subsystem} ${filePointer}`}
              label={`${count} × ${subsystem}${filePointer && ` — ${filePointer}`}`}
              onClick={() => field('likely_subsystem').onChange(subsystem || 'all')}
            />
          ))}
        </Chips>
      )}
      <div className="qv-qa-rows">
        <List>
          {reviews.slice(0, 20).map((review) => {
            const { uuid, bug_report_id: bugId, likely_subsystem, concern_text } = review
            // Falls back from the verdict to the status, so a review without a verdict still says
            // how far it is. The title replaces the underscores: `expected_behavior` is shown as
            // "expected behavior".
            const verdict = review.review_verdict || review.review_status || 'pending'
            return (
              <Row
                key={uuid}
                title={`Bug #${bugId ?? '—'} · ${verdict.replaceAll('_', ' ')}`}
                note={[likely_subsystem || 'unresolved', concern_text].join(' · ')}
                endContent={
                  <Button
                    size="small"
                    disabled={bugId === null}
                    onClick={() => {
                      // The button is already disabled without a bug ID. This check also narrows
                      // the type, since `onOpenBug` only accepts a number.
                      if (bugId !== null) onOpenBug(bugId)
                    }}
                  >
                    Open
                  </Button>
                }
              />
            )
          })}
        </List>
      </div>
    </Section>
  )
}

/**
 * Loads the summary of all bug report reviews that match the filters. `load.data` is null if the
 * user isn't allowed to see reviews.
 */
export function useQaReviewReport() {
  const [query, setQuery] = useState(ALL_REVIEWS)
  // The query is part of the key, so each combination of filters is loaded as a separate result.
  const load = useLoad(
    ['qa report', query],
    (signal) =>
      loadBugReviewReport(query, signal).catch((failure: unknown) => {
        // These statuses mean that the reviews aren't available to this user, which is a normal
        // result here and not an error. Others, such as 500, are thrown again so that `useLoad`
        // sees the failure.
        if (failure instanceof RequestError && [401, 403, 404].includes(failure.status)) return null
        throw failure
      }),
    { keepPreviousData: true, cacheForAnHour: true },
  )
  return { query, setQuery, load }
}
