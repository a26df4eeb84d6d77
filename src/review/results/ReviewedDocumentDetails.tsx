/*
 * Renders the short line of facts about a reviewed document that the panel shows as its note.
 */
import { Badge } from '../../kit/ui/index.ts'
import type { DocumentReview } from '../record/review.ts'
import { modelDisplayName, reviewDocumentTypeLabel } from '../record/vocabulary.ts'

/** The type of the document, the other party, and the AI model that has reviewed it. */
export function ReviewedDocumentDetails({ record }: { record: DocumentReview }) {
  const { documentType, counterparty, model, modelDisplay, isSpec } = record
  // Missing parts are removed before joining, so a lease without another party reads "Lease", with
  // no stray dot. A type without a label is shown in capitals: memo becomes "MEMO".
  return (
    <span className="qv-review-facts">
      {[documentType && reviewDocumentTypeLabel(documentType), counterparty]
        .filter(Boolean)
        .join(' · ')}
      {model && <Badge>{modelDisplayName(model, modelDisplay)}</Badge>}
      {isSpec && (
        <span className="qv-spec-badge">
          <Badge
            icon="ruler"
            title="Specification document detected. Full deviation analysis is in development."
          >
            Spec Review (Beta)
          </Badge>
        </span>
      )}
    </span>
  )
}
