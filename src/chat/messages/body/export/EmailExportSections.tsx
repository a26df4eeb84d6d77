/*
 * Renders graded results as four sections, A to D, in a fixed order. The verified section draws on
 * both the run and the graded results, while the other three need only their own part of the
 * results. Field values have no known type here, so they pass through the read helpers before they
 * become text, and nested values are left to `ExportValueView`. Sections B, C and D display the
 * shared `NONE` text when their list has no entries.
 */
import type { ReactNode } from 'react'
import { NewTabLink, ServiceDownload } from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import {
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
  type Fields,
} from '../../../../lib/read.ts'
import { EmailRetrievalDetailsTable } from './EmailRetrievalDetailsTable.tsx'
import { ExportValueView } from './ExportValueView.tsx'
import type { GradedResults } from './exportResults.ts'
import type { ExportRun } from './exportRun.ts'
import { MailboxSearchDetails } from './MailboxSearchDetails.tsx'

interface EmailExportSectionsProps {
  run: ExportRun
  sections: GradedResults
}

/** Shows the data that was collected from emails, grouped by its reliability. */
export function EmailExportSections({ run, sections }: EmailExportSectionsProps) {
  return (
    <>
      <Grade name="A · VERIFIED">
        <VerifiedEmailResults run={run} sections={sections} />
      </Grade>
      <Grade name="B · UNVERIFIED BUT POSSIBLY USEFUL">
        <UnverifiedExportResults facts={sections.unverified} />
      </Grade>
      <Grade name="C · REPORTED BUT NOT CONFIRMED">
        {sections.reported.map((item, index) => (
          <ReportedExportItem key={index} item={item} />
        ))}
        {sections.reported.length === 0 && NONE}
      </Grade>
      <Grade name="D · COULD NOT COMPLETE">
        {sections.failed.map((item, index) => (
          <FailedExportItem key={index} item={item} />
        ))}
        {sections.failed.length === 0 && NONE}
      </Grade>
    </>
  )
}

/**
 * One element can be shared by several sections because React elements are immutable. It may stand
 * below the component that uses it, since it's only read during rendering, after the whole module
 * has been evaluated.
 */
const NONE = <p>None recorded.</p>

const Grade = ({ name, children }: { name: string; children: ReactNode }) => (
  <section className="qv-export-grade">
    <h4>{name}</h4>
    {children}
  </section>
)

/**
 * In the line of counts, only a `duplicates` value of exactly null is displayed as "Duplicates not
 * checked". A missing field is not null, so it goes through `formatCount` like the other counts.
 */
function VerifiedEmailResults({
  run,
  sections: { verified, artifacts },
}: EmailExportSectionsProps) {
  // The empty object lets the lookups below work without further checks when the counts are
  // missing.
  const counts = isObjectWithFields(verified['counts']) ? verified['counts'] : {}
  // A count without text is displayed as 0, so counts with only `matched: 12` give "12 matched · 0
  // read · 0 rows".
  const formatCount = (name: string, label: string) =>
    `${toTextOrEmpty(counts[name]) || 0} ${label}`
  // Entries that aren't objects are dropped because the table reads its cells by field name. The
  // number in the summary is taken after this filter, so it equals the number of table rows.
  const evidence = toArrayOrEmpty<unknown>(verified['messages']).filter(isObjectWithFields)
  return (
    <>
      <p>
        {[
          formatCount('matched', 'matched'),
          formatCount('read', 'read'),
          formatCount('rows', 'rows'),
          formatCount('flagged', 'flagged'),
          counts['duplicates'] === null
            ? 'Duplicates not checked'
            : formatCount('duplicates', 'possible duplicates (kept)'),
        ].join(' · ')}
      </p>
      <p>{run.searchSummary}</p>
      <p>
        Source: {toTextOrEmpty(verified['source'])}. File checks confirm saved bytes, not the
        accuracy of interpreted fields.
      </p>
      <MailboxSearchDetails coverage={run.coverage} />
      <CollapsibleValueList name="Provider retries" value={verified['provider_retries']} />
      <CollapsibleValueList
        name="Saved selection filters"
        value={verified['filters']}
        hasCount={false}
      />
      <div className="qv-export-actions">
        {artifacts.map(({ href, label }) => (
          <ServiceDownload key={href} href={href} size="small">
            {label}
          </ServiceDownload>
        ))}
      </div>
      {evidence.length > 0 && (
        <details>
          <summary>Full-read evidence ({formatCountWithNoun(evidence.length, 'message')})</summary>
          <EmailRetrievalDetailsTable rows={evidence} />
        </details>
      )}
    </>
  )
}

interface ValueListProps {
  name: string
  value: unknown
  hasCount?: boolean
}

/**
 * Renders nothing for an empty list, so callers can pass a field without checking it first. The
 * count is that of the top-level entries: a list of two objects with five fields each is labeled
 * with (2).
 */
function CollapsibleValueList({ name, value, hasCount = true }: ValueListProps) {
  const items = toArrayOrEmpty<unknown>(value)
  if (items.length === 0) return null
  return (
    <details>
      <summary>{hasCount ? `${name} (${items.length})` : name}</summary>
      <ExportValueView value={items} />
    </details>
  )
}

/**
 * The list component renders nothing when `items` is empty, and `NONE` then takes its place. The
 * source line is displayed in both cases.
 */
function UnverifiedExportResults({ facts }: { facts: Fields }) {
  const items = toArrayOrEmpty<unknown>(facts['items'])
  return (
    <>
      {toTextOrEmpty(facts['note']) && <p>{toTextOrEmpty(facts['note'])}</p>}
      <p>Source: {toTextOrEmpty(facts['source'])}</p>
      {toTextOrEmpty(facts['format_reason']) && <p>{toTextOrEmpty(facts['format_reason'])}</p>}
      <CollapsibleValueList name="Extracted fields and interpretations" value={items} />
      {items.length === 0 && NONE}
    </>
  )
}

/**
 * Shows a result with its source. The source's URL was found in an email and can't be trusted, so
 * it's only displayed as a link if it starts with "http:" or "https:".
 */
function ReportedExportItem({ item: { text, source, url, link_label: label } }: { item: Fields }) {
  const address = toTextOrEmpty(url)
  return (
    <p>
      {toTextOrEmpty(text)} Source: {toTextOrEmpty(source)}.{' '}
      {/^https?:/i.test(address) && (
        <NewTabLink href={address}>{toTextOrEmpty(label) || 'Unverified, may not open'}</NewTabLink>
      )}
    </p>
  )
}

function FailedExportItem({ item }: { item: Fields }) {
  const { source, reason, next_step: next, raw_content: raw, partial_fields, notes } = item
  // The loose comparison drops null and undefined but keeps 0, false and empty texts. With `notes`
  // null and `partial_fields` set, only `partial_fields` remains, and `ExportValueView` displays
  // its name as "partial fields".
  const fields = Object.entries({ partial_fields, notes }).filter(([, value]) => value != null)
  return (
    <div>
      <p role="alert">
        {toTextOrEmpty(source)}: {toTextOrEmpty(reason)} {toTextOrEmpty(next)}
      </p>
      {(raw != null || fields.length > 0) && (
        <details>
          <summary>Retained content</summary>
          {toTextOrEmpty(raw) && <pre>{toTextOrEmpty(raw)}</pre>}
          <ExportValueView value={Object.fromEntries(fields)} />
        </details>
      )}
    </div>
  )
}
