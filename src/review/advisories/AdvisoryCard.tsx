/*
 * Renders one advisory as a titled section. The subject and the evidence line come from the
 * helpers in codeAdvisory.ts, while the component itself chooses the tone, the fallback texts and
 * which optional rows appear.
 */
import { NewTabLink, Section } from '../../kit/ui/index.ts'
import { isWebAddress } from '../../lib/urls.ts'
import {
  describeAdvisoryEvidence,
  summarizeCodeAdvisory,
  type CodeAdvisory,
} from './codeAdvisory.ts'
import './advisory-card.css'

export default function AdvisoryCard({ advisory }: { advisory: CodeAdvisory }) {
  // Only the exact class "verified_source" gets the success tone below. A null or unfamiliar class
  // gets the warning tone.
  const { recommended_action: action, reliance_instruction, direct_web_citation } = advisory
  const subject = summarizeCodeAdvisory(advisory)
  // The citation can be null and its address can be any text, so the link is rendered only if
  // isWebAddress accepts it.
  const source = direct_web_citation?.url
  const cutoff = advisory.requirement_basis?.training_cutoff_disclosure
  return (
    <Section
      className="qv-advisory"
      title={
        <>
          <b>ADVISORY</b>
          {subject && ` · ${subject}`}
        </>
      }
    >
      <p>{advisory.advisory_text}</p>
      {action && (
        <p>
          <strong>Verify next:</strong> {action}
        </p>
      )}
      <p data-tone={advisory.provenance_class === 'verified_source' ? 'success' : 'warning'}>
        {advisory.provenance_label || 'Training knowledge — recent verification needed'}
      </p>
      {reliance_instruction && <small>{reliance_instruction}</small>}
      {isWebAddress(source) && (
        <NewTabLink href={source}>
          {direct_web_citation?.title || 'Supporting web source'}
        </NewTabLink>
      )}
      <small>{describeAdvisoryEvidence(advisory)}</small>
      {cutoff && <p data-tone="warning">{cutoff}</p>}
    </Section>
  )
}
