import { useLoadRecord } from '../../../../kit/data/index.ts'
import { useState } from 'react'
import {
  Button,
  HintText,
  Notice,
  RecordOrStatus,
  Section,
  StatisticCard,
  StatisticCards,
} from '../../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import { AdvisoryCard } from '../../../../review/index.ts'
import {
  describeDocumentCoverage,
  loadConformanceMatrix,
  getVerdictLabelAndTone,
  VERDICTS,
  type ConformanceMatrix,
} from './matrix.ts'
import { ConformanceMatrixRows } from './ConformanceMatrixRows.tsx'
import './matrix.css'

/** All requirements that a comparison has checked, each with its evidence. */
export default function ConformanceMatrixView({ runId }: { runId: number }) {
  const load = useLoadRecord(['conformance matrix', runId], (signal) =>
    loadConformanceMatrix(runId, signal),
  )
  return (
    <RecordOrStatus loadState={load}>
      {(matrix) => <ConformanceMatrixTable matrix={matrix} />}
    </RecordOrStatus>
  )
}

function ConformanceMatrixTable({ matrix }: { matrix: ConformanceMatrix }) {
  const [filter, setFilter] = useState<string | null>(null)
  const { counts, matrix_hash: hash, limitations, code_advisories: advisories } = matrix
  const { matrix_rows: rows } = matrix
  const shown = filter ? rows.filter(({ final_verdict }) => final_verdict === filter) : rows
  const isVerified = matrix.verification_mode === 'independently_verified'
  return (
    <section className="qv-matrix" aria-label="Submittal Conformance Review">
      <header>
        <h3>Submittal Conformance Review{!isVerified && ' — reviewer action recommended'}</h3>
        <p>
          {formatCountWithNoun(counts['matrix_rows'] ?? 0, 'in-scope requirement')} ·{' '}
          {counts['excluded_requirements'] ?? 0} not in review scope ·{' '}
          {formatCountWithNoun(counts['target_evidence'] ?? 0, 'target-evidence record')}
        </p>
        <p>{describeDocumentCoverage(matrix)}</p>
        <p>
          Quorvin combined a full-document review with specialist extraction, then reconciled both
          into this single matrix.{' '}
          <code title={hash || undefined}>matrix {hash.slice(0, 12) || 'hash unavailable'}</code>
        </p>
      </header>
      <StatisticCards>
        {VERDICTS.map(({ value, label, tone }) => (
          <StatisticCard
            key={value}
            label={label}
            value={counts[value] ?? 0}
            tone={tone}
            selected={filter === value}
            onOpen={() => setFilter(filter === value ? null : value)}
          />
        ))}
      </StatisticCards>
      {limitations.length > 0 && (
        <Notice tone="warning">
          <strong>Reviewer notes</strong>
          <ul>
            {limitations.map((limitation) => (
              <li key={limitation}>{limitation}</li>
            ))}
          </ul>
        </Notice>
      )}
      {advisories.length > 0 && (
        <Section
          title="Code advisories — verify"
          hint={`${advisories.length} · certification effect none`}
          collapsible="never"
          hidesTitleFromAssistant
        >
          <HintText>
            These items do not change the conformance disposition or matrix verdict counts.
          </HintText>
          {advisories.map((advisory) => (
            <AdvisoryCard key={advisory.advisory_uuid} advisory={advisory} />
          ))}
        </Section>
      )}
      <div className="qv-matrix-shown">
        <span role="status">
          {formatCountWithNoun(shown.length, 'row')}
          {filter && ` · ${getVerdictLabelAndTone(filter).label}`}
        </span>
        {filter && (
          <Button tone="quiet" size="small" onClick={() => setFilter(null)}>
            Show all
          </Button>
        )}
      </div>
      <ConformanceMatrixRows key={filter} matrix={matrix} rows={shown} />
    </section>
  )
}
