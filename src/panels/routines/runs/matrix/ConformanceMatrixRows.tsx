import { useIncrementallyRenderedList } from '../../../../kit/data/index.ts'
import { LoadMoreAtListEnd, Section } from '../../../../kit/ui/index.ts'
import {
  describeConformanceEvidence,
  getVerdictLabelAndTone,
  type ConformanceEvidence,
  type ConformanceMatrix,
  type ConformanceMatrixRow,
} from './matrix.ts'

interface MatrixRowsProps {
  matrix: ConformanceMatrix
  rows: readonly ConformanceMatrixRow[]
}

/**
 * The rows of a comparison's results, one for each requirement. The evidence in a row is rendered
 * when the row is first expanded.
 */
export function ConformanceMatrixRows({ matrix, rows }: MatrixRowsProps) {
  // The second argument starts the list at the top again when the rows change.
  const renderedRows = useIncrementallyRenderedList(rows, rows)
  const { requirements, coverage } = matrix
  const sources = new Map(
    requirements.map(({ requirement_uuid, source_task_key }) => [
      requirement_uuid,
      source_task_key,
    ]),
  )
  return (
    <div className="qv-matrix-rows">
      {renderedRows.items.map((row) => {
        const { label, tone } = getVerdictLabelAndTone(row.final_verdict)
        return (
          <Section
            key={row.matrix_row_uuid}
            title={row.requirement_text || row.matrix_row_uuid}
            endContent={
              <span className="qv-matrix-verdict" data-tone={tone}>
                {label}
              </span>
            }
            hidesTitleFromAssistant
            mountOnOpen
          >
            <ConformanceRowDetails
              row={row}
              source={sources.get(row.requirement_uuid) || 'source unit unavailable'}
              foundBy={
                coverage.row_attribution.rows[row.matrix_row_uuid]?.label || 'Specialist extraction'
              }
            />
          </Section>
        )
      })}
      <LoadMoreAtListEnd list={renderedRows} />
    </div>
  )
}

interface RowDetailsProps {
  row: ConformanceMatrixRow
  /** Key of the step that found the requirement. */
  source: string
  foundBy: string
}

const ConformanceRowDetails = ({ row, source, foundBy }: RowDetailsProps) => (
  <div className="qv-matrix-details">
    <ConformanceEvidenceSection
      title="Controlling evidence"
      evidence={row.reference_evidence}
      missingEvidenceText="No exact controlling-source location is linked."
    />
    <ConformanceEvidenceSection
      title="Target evidence"
      evidence={row.target_evidence}
      statement={row.target_statement}
      missingEvidenceText="No exact target evidence linked; this row is not cloud-eligible."
    />
    <section>
      <h4>Review basis</h4>
      <p>{row.verification_explanation || row.verification_outcome}</p>
      <small>Discovery: {foundBy}</small>
      <small>
        <code>
          {[
            row.matrix_row_uuid,
            row.review_check_id,
            source,
            row.verification_receipt_uuid || 'receipt unavailable',
          ]
            .filter(Boolean)
            .join(' · ')}
        </code>
      </small>
      {row.recommended_action && (
        <p>
          <strong>Next action:</strong> {row.recommended_action}
        </p>
      )}
    </section>
  </div>
)

interface EvidenceSectionProps {
  title: string
  evidence: ConformanceEvidence
  statement?: string
  missingEvidenceText: string
}

function ConformanceEvidenceSection({
  title,
  evidence,
  statement,
  missingEvidenceText,
}: EvidenceSectionProps) {
  const place = describeConformanceEvidence(evidence)
  return (
    <section>
      <h4>{title}</h4>
      {statement && <p>{statement}</p>}
      {evidence.quote && (
        <p>
          <em>“{evidence.quote}”</em>
        </p>
      )}
      {place === null ? (
        <p className="qv-routine-warning">{missingEvidenceText}</p>
      ) : (
        <small>{place}</small>
      )}
    </section>
  )
}
