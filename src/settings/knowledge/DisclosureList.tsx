/*
 * Turns a disclosure into sentences about what stays available and what is turned off. The wording
 * about data retention is chosen separately by describeDataRetention, because it has three cases.
 */
import type { Disclosure } from './confidentialMode.ts'

interface DisclosureListProps {
  /**
   * Expected to have passed getDisclosureIfComplete, as in ConfidentialModeCard. The names are
   * joined into running sentences without a check, so an empty list would leave a gap in the text.
   */
  disclosure: Disclosure
}

/**
 * Lists the providers, models and features that are available or turned off in Confidential Mode.
 */
export const DisclosureList = ({ disclosure }: DisclosureListProps) => (
  <ul>
    <li>
      <strong>AI providers remaining:</strong> conversations and documents are processed only by{' '}
      {disclosure.allowed_providers.join(' and ')} — providers operating under terms that prohibit
      training on your data. {describeDataRetention(disclosure)}
    </li>
    <li>
      <strong>Providers and models turned off:</strong> {disclosure.excluded_items.join('; ')}. The
      model picker will no longer offer them.
    </li>
    {disclosure.video_generation === false && (
      <li>
        <strong>Video creation is disabled.</strong> Current video generation services do not meet
        these compliance requirements.
      </li>
    )}
    <li>
      <strong>Image models remaining:</strong> {disclosure.image_models.join(' and ')} through{' '}
      {disclosure.image_provider}.
      {disclosure.image_edit_model && ` Image editing uses ${disclosure.image_edit_model}.`}
    </li>
    <li>
      Memory, email, calendar, documents, integrations, and Quorvin Sites continue under the
      restricted processing rules.
    </li>
  </ul>
)

function describeDataRetention({
  zero_data_retention: isZero,
  zdr_providers: providers,
}: Disclosure): string {
  // The overall flag wins: if it is set, zdr_providers isn't consulted.
  if (isZero) return 'Zero data retention is active for every approved provider.'
  // The completeness check doesn't cover zdr_providers, so a disclosure that is shown can still
  // have an empty list here.
  if (providers.length === 0)
    return 'Bounded provider retention may still apply until organization-level ZDR agreements are active.'
  // With the providers A and B, this starts “Zero data retention by default: A and B.”
  return `Zero data retention by default: ${providers.join(' and ')}. Bounded retention may still apply to the other approved providers until organization-level ZDR agreements are active.`
}
