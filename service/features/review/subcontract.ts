/*
 * Holds the fixed content of the sample subcontract review: the contract, the concerns about it,
 * and the advisories and notices sent along with them. results.ts lays the contract out as pages,
 * looks up the concerns' quotes in its text, and passes the advisories and notices on unchanged.
 * Text and quotes belong together, so rewording a clause means updating the concerns that quote
 * it. The \f characters are form feeds, the usual sign for a page break; they stand before
 * sections 3, 6, 9, 11 and 13 and divide the contract into six parts.
 */
import type { Concern } from './findings.ts'

/**
 * Text of a sample contract, in which a general contractor hires the company for the roof on Harbor
 * Street.
 */
export const SUBCONTRACT = `SUBCONTRACT AGREEMENT

between Calder Building ("Contractor") and Brightwater Roofing ("Subcontractor")

Project: Replacement of the roof, 12 Harbor Street

1. SCOPE OF WORK
The Subcontractor supplies and installs the complete roof covering, including underlayment, flashing and ridge vents. The Subcontractor shall also perform all work that is reasonably inferable from the drawings, without further compensation.

2. SCHEDULE
Work starts on the day that the Contractor names. The Subcontractor shall complete the work within 20 working days, whatever the weather. For each day of delay the Subcontractor pays liquidated damages of $1,500, without any upper limit.
\f3. PRICE
The price is $11,900. It is fixed and covers all increases in the cost of materials.

4. PAYMENT
The Contractor pays the Subcontractor only after it has itself received payment from the Owner. Invoices are due within 90 days. The Contractor retains 10 percent of each invoice until two years after completion.

5. CHANGES
The Contractor may order changes at any time. The Subcontractor has no claim for extra work unless it gives written notice within 24 hours.
\f6. INDEMNIFICATION
The Subcontractor shall defend and indemnify the Contractor against all claims arising from the project, including those caused by the Contractor's own negligence.

7. LIABILITY
The liability of the Subcontractor is unlimited. The liability of the Contractor is limited to $1,000.

8. INSURANCE
The Subcontractor maintains general liability insurance of $5,000,000 for each occurrence and names the Contractor as an additional insured.
\f9. WARRANTY
The Subcontractor warrants all work and materials for a period of fifteen years. The warranty covers damage by storms and by other trades.

10. TEMPORARY POWER
The temporary power supply of the site shall be installed by a licensed electrician. Grounding of the rooftop units is tested before the roof is closed.
\f11. TERMINATION
The Contractor may terminate this agreement at any time without cause. In that case the Subcontractor is paid for installed materials only.

12. ASSIGNMENT
The Contractor may assign this agreement to any third party without the consent of the Subcontractor.
\f13. DISPUTES
All disputes are decided by an arbitrator whom the Contractor appoints. The place of arbitration is the Contractor's principal office.

14. NOTICES
Notices are given in writing to the addresses named above.

Signed for the Contractor: ____________________

Signed for the Subcontractor: ____________________`

/**
 * Quotes repeat the contract character for character, including the straight apostrophe in
 * "Contractor's", so that they can be located. They may overlap: "whatever the weather" also lies
 * inside the longer schedule quote. The note on Exhibit C quotes nothing and is marked as missing
 * in the document. Without a replacement, the final draft uses the action. Amounts follow from the
 * contract: nine late days cost 9 × $1,500 = $13,500, more than the price of $11,900. The proposed
 * cap of five percent is $595, which $150 a day reaches on the fourth day.
 */
export const SUBCONTRACT_CONCERNS: Concern[] = [
  {
    quote:
      "The Subcontractor shall defend and indemnify the Contractor against all claims arising from the project, including those caused by the Contractor's own negligence.",
    severity: 'critical',
    category: 'indemnification',
    risk: 'You’d pay for accidents caused by the contractor.',
    standard: 'Make each side responsible for its own negligence.',
    deviation: 'The clause covers the other side’s negligence too.',
    action: 'Limit the indemnity to damage caused by your crew.',
    replacement:
      'The Subcontractor shall indemnify the Contractor against third-party claims to the extent that they are caused by the negligence of the Subcontractor.',
    citation: 'Anti-indemnity statute for construction contracts',
    url: 'https://example.com/anti-indemnity',
  },
  {
    quote:
      'The Contractor pays the Subcontractor only after it has itself received payment from the Owner.',
    severity: 'critical',
    category: 'payment',
    risk: 'If the owner never pays, neither will the contractor.',
    action: 'Ask for a fixed payment date.',
    replacement:
      'The Contractor pays each approved invoice within 30 days, whether or not the Owner has paid.',
  },
  {
    quote: 'For each day of delay the Subcontractor pays liquidated damages of $1,500',
    severity: 'high',
    category: 'damages',
    risk: 'Nine late days would cost more than the whole price.',
    action: 'Cap the damages at five percent of the price.',
    replacement:
      'For each day of delay that it causes, the Subcontractor pays $150, at most five percent of the price.',
  },
  {
    quote: 'The liability of the Subcontractor is unlimited.',
    severity: 'high',
    category: 'damages',
    risk: 'A single large claim could end the company.',
    standard: 'Liability is limited to the sum insured.',
    action: 'Limit your liability to the amount insured.',
    replacement: 'The liability of the Subcontractor is limited to the sum insured.',
    isDisputed: true,
  },
  {
    quote: 'Invoices are due within 90 days.',
    severity: 'high',
    category: 'payment',
    risk: 'You’d be financing the materials for three months.',
    action: 'Shorten the period to 30 days.',
    replacement: 'Invoices are due within 30 days.',
  },
  {
    quote: 'whatever the weather',
    severity: 'high',
    category: 'force_majeure',
    risk: 'Roofing in rain or storm is dangerous, and days lost to it would count as your delay.',
    action: 'Except days on which the weather forbids work on a roof.',
    isSecondPass: true,
  },
  {
    quote:
      'The Subcontractor shall complete the work within 20 working days, whatever the weather.',
    severity: 'medium',
    category: 'other',
    risk: 'The contractor alone decides when the period starts.',
    action: 'Agree on a start date with two weeks’ notice.',
  },
  {
    quote:
      'The Subcontractor has no claim for extra work unless it gives written notice within 24 hours.',
    severity: 'medium',
    category: 'change_orders',
    risk: 'You won’t be paid for extra work you report even a day late.',
    action: 'Ask for seven days.',
    replacement: 'The Subcontractor gives written notice of extra work within seven days.',
  },
  {
    quote: 'general liability insurance of $5,000,000 for each occurrence',
    severity: 'medium',
    category: 'insurance',
    risk: 'Your policy covers $2,000,000.',
    action: 'Offer your current coverage, or add the extra cost to your price.',
  },
  {
    quote: 'The warranty covers damage by storms and by other trades.',
    severity: 'medium',
    category: 'warranties',
    risk: 'You’d have to repair damage caused by others.',
    action: 'Limit the warranty to your own work and materials.',
  },
  {
    quote: 'The Contractor may assign this agreement to any third party',
    severity: 'low',
    category: 'assignment',
    risk: 'You may end up working for someone you don’t know.',
    action: 'Ask for the right to approve an assignment.',
  },
  {
    quote: 'Exhibit C, mentioned on the cover sheet, is missing.',
    severity: 'low',
    category: 'other',
    risk: 'Part of the agreement wasn’t sent.',
    action: 'Ask for Exhibit C before you sign.',
    isMissingInDocument: true,
  },
  {
    quote: 'The temporary power supply of the site shall be installed by a licensed electrician.',
    severity: 'medium',
    category: 'compliance',
    risk: 'It doesn’t say who pays for the temporary power.',
    action: 'Have the electrician confirm the costs.',
    trades: ['electrical'],
  },
  {
    quote: 'Grounding of the rooftop units is tested before the roof is closed.',
    severity: 'low',
    category: 'compliance',
    risk: 'The test may delay the roof.',
    action: 'Agree on a day for the test.',
    trades: ['electrical'],
  },
]

/**
 * Sent with the sample review as code_advisories, with the keys unchanged, so renaming one here
 * changes the response. The two entries differ in what backs them: the first has a web citation, a
 * confirmed jurisdiction and an edition, while the second has only a disclosure that its knowledge
 * may be outdated, and no recommended action. Pages count from 1: underlayment appears in section
 * 1, before the first form feed, and the rooftop units in section 10, after the third, which is
 * page 4. A slope of 4:12 rises 4 units over a run of 12, about 18 degrees.
 */
export const ADVISORIES = [
  {
    advisory_uuid: 'underlayment',
    code_family: 'irc',
    potential_severity: 'medium',
    advisory_text: 'Two layers of underlayment may be required on slopes below 4:12.',
    recommended_action: 'Ask the city which edition of the code it uses.',
    provenance_class: 'verified_source',
    provenance_label: 'Verified source',
    direct_web_citation: { url: 'https://example.com/underlayment', title: 'Roof assemblies' },
    jurisdiction_basis: { status: 'confirmed' },
    edition_basis: { status: '2021' },
    document_evidence: { anchor: { pages: [1] } },
  },
  {
    advisory_uuid: 'grounding',
    code_family: 'nec',
    potential_severity: 'low',
    advisory_text: 'Rooftop units may need a service outlet within 25 feet.',
    requirement_basis: { training_cutoff_disclosure: 'This may have changed since last year.' },
    document_evidence: { anchor: { pages: [4, 5] } },
  },
]

/**
 * Ready-made messages for the sample review, separate from the letters that generate-notice writes
 * from the findings. The audience tells them apart: one is addressed to the other party, the other
 * is meant for the office and shouldn't reach the contractor. The three clauses named in the first
 * message are those of the first three concerns above, so keep them in step. The second belongs to
 * the insurance concern: the contract demands $5,000,000 and the policy covers $2,000,000, which
 * leaves $3,000,000 to be insured. Blank lines in a body separate its paragraphs.
 */
export const NOTICES = [
  {
    title: 'Changes before signature',
    tone: 'firm',
    audience: 'counterparty',
    body: 'Dear Mr. Nair,\n\nWe’re looking forward to working with you on Harbor Street. Before we sign, we’d like to change three clauses: indemnification, payment, and damages for delay.\n\nWe look forward to hearing from you.\nBrightwater Roofing',
  },
  {
    title: 'Note to the office',
    tone: 'professional',
    audience: 'internal',
    body: 'Ask our insurer what $5,000,000 in coverage would cost.',
  },
]
