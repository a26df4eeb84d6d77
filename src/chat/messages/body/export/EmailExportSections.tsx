import type { ReactNode } from 'react'
import { NewTabLink, ServiceDownload } from '../../../../kit/ui/index.ts'
import { plural } from '../../../../lib/text.ts'
import { isFields, toList, toText, type Fields } from '../../../../lib/read.ts'
import { EvidenceTable } from './EvidenceTable.tsx'
import { ExportValueView } from './ExportValueView.tsx'
import type { ExportRun, Sections } from './exportRun.ts'
import { SearchDetails } from './SearchDetails.tsx'

interface EmailExportSectionsProps {
  run: ExportRun
  sections: Sections
}

/** Shows the data that was collected from emails, grouped by its reliability. */
export function EmailExportSections({ run, sections }: EmailExportSectionsProps) {
  return (
    <>
      <Grade name="A · VERIFIED">
        <VerifiedResults run={run} sections={sections} />
      </Grade>
      <Grade name="B · UNVERIFIED BUT POSSIBLY USEFUL">
        <UnverifiedResults facts={sections.unverified} />
      </Grade>
      <Grade name="C · REPORTED BUT NOT CONFIRMED">
        {sections.reported.map((item, index) => (
          <UnverifiedItem key={index} item={item} />
        ))}
        {sections.reported.length === 0 && NONE}
      </Grade>
      <Grade name="D · COULD NOT COMPLETE">
        {sections.failed.map((item, index) => (
          <FailedItem key={index} item={item} />
        ))}
        {sections.failed.length === 0 && NONE}
      </Grade>
    </>
  )
}

const NONE = <p>None recorded.</p>

const Grade = ({ name, children }: { name: string; children: ReactNode }) => (
  <section className="qv-export-grade">
    <h4>{name}</h4>
    {children}
  </section>
)

function VerifiedResults({ run, sections: { verified, artifacts } }: EmailExportSectionsProps) {
  const counts = isFields(verified['counts']) ? verified['counts'] : {}
  const formatCount = (name: string, label: string) => `${toText(counts[name]) || 0} ${label}`
  const evidence = toList<unknown>(verified['messages']).filter(isFields)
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
        Source: {toText(verified['source'])}. File checks confirm saved bytes, not the accuracy of
        interpreted fields.
      </p>
      <SearchDetails coverage={run.coverage} />
      <ValueList name="Provider retries" value={verified['provider_retries']} />
      <ValueList name="Saved selection filters" value={verified['filters']} hasCount={false} />
      <div className="qv-export-actions">
        {artifacts.map(({ href, label }) => (
          <ServiceDownload key={href} href={href} size="small">
            {label}
          </ServiceDownload>
        ))}
      </div>
      {evidence.length > 0 && (
        <details>
          <summary>Full-read evidence ({plural(evidence.length, 'message')})</summary>
          <EvidenceTable rows={evidence} />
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

function ValueList({ name, value, hasCount = true }: ValueListProps) {
  const items = toList<unknown>(value)
  if (items.length === 0) return null
  return (
    <details>
      <summary>{hasCount ? `${name} (${items.length})` : name}</summary>
      <ExportValueView value={items} />
    </details>
  )
}

function UnverifiedResults({ facts }: { facts: Fields }) {
  const items = toList<unknown>(facts['items'])
  return (
    <>
      {toText(facts['note']) && <p>{toText(facts['note'])}</p>}
      <p>Source: {toText(facts['source'])}</p>
      {toText(facts['format_reason']) && <p>{toText(facts['format_reason'])}</p>}
      <ValueList name="Extracted fields and interpretations" value={items} />
      {items.length === 0 && NONE}
    </>
  )
}

/**
 * Shows a result with its source. Its URL was found in an email and can't be trusted, so it's only
 * a link if it is a web address.
 */
function UnverifiedItem({ item: { text, source, url, link_label: label } }: { item: Fields }) {
  const address = toText(url)
  return (
    <p>
      {toText(text)} Source: {toText(source)}.{' '}
      {/^https?:/i.test(address) && (
        <NewTabLink href={address}>{toText(label) || 'Unverified, may not open'}</NewTabLink>
      )}
    </p>
  )
}

function FailedItem({ item }: { item: Fields }) {
  const { source, reason, next_step: next, raw_content: raw, partial_fields, notes } = item
  const fields = Object.entries({ partial_fields, notes }).filter(([, value]) => value != null)
  return (
    <div>
      <p role="alert">
        {toText(source)}: {toText(reason)} {toText(next)}
      </p>
      {(raw != null || fields.length > 0) && (
        <details>
          <summary>Retained content</summary>
          {toText(raw) && <pre>{toText(raw)}</pre>}
          <ExportValueView value={Object.fromEntries(fields)} />
        </details>
      )}
    </div>
  )
}
