/*
 * Defines the policy fields and converts policies between the stored company, the form and the
 * save request. `readPolicies` turns the company's JSON texts into plain values, and
 * `serializePolicies` does the reverse for the local copy of the company. `savePolicies` sends the
 * same values to the server without turning them into texts first.
 */
import { parseJsonIfText, toArrayOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { parseJsonObjectOrEmpty, type Company } from '../company.ts'
import { requestCompanies } from '../companyRequests.ts'

/** Form fields that describe which terms the company accepts in contracts. */
export const POLICY_FIELDS = [
  {
    name: 'indemnification',
    label: 'Indemnification Policy',
    placeholder: 'e.g., Never accept broad-form indemnity. Require mutual indemnity only.',
  },
  {
    name: 'insurance',
    label: 'Insurance Minimums',
    placeholder: 'e.g., $2M general liability, $5M umbrella, $1M auto liability',
  },
  {
    name: 'payment_terms',
    label: 'Payment Terms',
    placeholder: 'e.g., Net 30 only. No pay-if-paid clauses.',
  },
  {
    name: 'termination',
    label: 'Termination & Cure',
    placeholder: 'e.g., Require 30-day cure period for all termination clauses.',
  },
  {
    name: 'retainage',
    label: 'Retainage / Holdback',
    placeholder: 'e.g., 5% maximum. Released at substantial completion.',
  },
  {
    name: 'change_orders',
    label: 'Change Orders',
    placeholder: 'e.g., Written approval required before work begins.',
  },
  {
    name: 'dispute_resolution',
    label: 'Dispute Resolution',
    placeholder: 'e.g., Prefer mediation, then arbitration. No mandatory litigation.',
  },
  {
    name: 'ip_ownership',
    label: 'IP / Intellectual Property',
    placeholder: 'e.g., All work product is work-for-hire. Client owns all IP upon payment.',
  },
  {
    name: 'custom',
    label: 'Additional Standards / Custom Rules',
    rows: 3,
    placeholder:
      'e.g., Require prevailing wage compliance on public projects. Davis-Bacon verification required.',
  },
] as const

/**
 * Union of the literal names above, which `as const` preserves. A field added to the list
 * therefore becomes part of `Policies`, and of reading and saving, without further changes.
 */
type PolicyName = (typeof POLICY_FIELDS)[number]['name']

export interface Policies extends Record<PolicyName, string> {
  /**
   * Codes of the US states in which the company operates, in the order in which they were selected.
   */
  jurisdictions: string[]
}

/**
 * The text is split at single spaces, so a double space or a line break in it would add a wrong
 * entry.
 */
export const US_STATE_CODES =
  'AL AK AZ AR CA CO CT DE FL GA HI ID IL IN IA KS KY LA ME MD MA MI MN MS MO MT NE NV NH NJ NM NY NC ND OH OK OR PA RI SC SD TN TX UT VT VA WA WV WI WY DC'.split(
    ' ',
  )

/**
 * Tolerates missing or unexpected standards: each listed field gets a text, so that the form's
 * inputs have a value to show.
 */
export function readPolicies({ review_standards, operating_jurisdictions }: Company): Policies {
  const stored = parseJsonObjectOrEmpty(review_standards)
  // For example, stored standards of `{"insurance": "$2M", "retainage": 5}` give "$2M" for
  // `insurance` and an empty text for `retainage`, since 5 isn't a string, and for the other
  // fields.
  const texts = POLICY_FIELDS.map(({ name }) => {
    const text = stored[name]
    return [name, typeof text === 'string' ? text : '']
  })
  // `Object.fromEntries` loses the key names. The cast restores them and holds because `texts` has
  // one entry for each policy field.
  return {
    ...(Object.fromEntries(texts) as Record<PolicyName, string>),
    jurisdictions: parseStringList(operating_jurisdictions),
  }
}

/** Converts the policies to fields of the loaded company, which are updated during a save. */
export const serializePolicies = ({ jurisdictions, ...standards }: Policies): Partial<Company> => ({
  review_standards: JSON.stringify(standards),
  operating_jurisdictions: JSON.stringify(jurisdictions),
})

export const savePolicies = (companyId: number, { jurisdictions, ...standards }: Policies) =>
  requestCompanies(path`/api/companies/${companyId}/review-standards`, {
    method: 'POST',
    json: { review_standards: standards, operating_jurisdictions: jurisdictions },
  })

/**
 * Drops entries that aren't strings, so `["CA", 7, "TX"]` becomes CA and TX. The codes aren't
 * compared with `US_STATE_CODES`.
 */
const parseStringList = (json: string): string[] =>
  toArrayOrEmpty(parseJsonIfText(json)).filter((code) => typeof code === 'string')
