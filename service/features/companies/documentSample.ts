/*
 * Supplies the sample content for documents: sections, line items, templates, clauses and fonts.
 * Small factories build single sections and line items, and the larger functions join them in page
 * order. The sections carry no ID or sort order; documents.ts adds both when it turns them into
 * blocks. TEMPLATES is built while the module loads, so the constants and arrow functions it uses
 * have to be defined above it.
 */
import type { DocumentBlock, LineItem } from '../../../src/panels/companies/documents/records.ts'
import { ACCOUNT, JOBS } from '../../company/company.ts'

/**
 * A section needs a block_type; other fields, including the ID, may be missing until it becomes a
 * full DocumentBlock.
 */
export type Section = Pick<DocumentBlock, 'block_type'> & Partial<DocumentBlock>

/** Creates a section of a document or template. The section gets its ID when it is saved. */
export const createDocumentSection = (
  block_type: string,
  title: string | null = null,
  body: string | null = null,
  config: DocumentBlock['config'] = null,
): Section => ({ block_type, title, body, config, is_visible: 1, source: 'generated' })

const createLineItem = (name: string, unit: string, price: number, qty: number): LineItem => ({
  name,
  unit,
  price,
  qty,
})

/**
 * Keyed by the material of a job, so the keys must match the texts in JOBS exactly. A material
 * that isn't listed here has no parts.
 */
const MATERIAL: Record<string, LineItem[]> = {
  'Asphalt shingles': [
    createLineItem('Architectural shingles, slate gray', 'bundle', 94, 10),
    createLineItem('Chimney flashing', 'piece', 12.5, 8),
    createLineItem('Drip edge', 'foot', 1.9, 40),
  ],
  'Aluminum gutters': [
    createLineItem('Aluminum gutter, 5 in', 'foot', 11.5, 160),
    createLineItem('Downspouts', 'piece', 45, 8),
  ],
  Slate: [createLineItem('Natural slate, Welsh blue', 'square', 690, 24)],
}

/**
 * Returns the line items of a job's quote: the material, and the crew's work. The work costs the
 * rest of the quoted amount.
 */
export function getJobLineItems({ material, quote }: (typeof JOBS)[number]): LineItem[] {
  const parts = MATERIAL[material] ?? []
  // Asphalt shingles come to 94 × 10 + 12.5 × 8 + 1.9 × 40 = 1,116, so a quote of 3,000 leaves
  // 1,884 for labor. Without known parts the sum is 0 and labor takes the whole quote. The quote
  // has to cover the material, or the labor price becomes negative.
  const spent = parts.reduce((sum, { price, qty }) => sum + Number(price) * Number(qty), 0)
  return [
    ...parts,
    createLineItem('Labor and removal of the old roof', 'job', quote.amount - spent, 1),
  ]
}

/**
 * Letterhead sections share this one object, so code that changes a design must copy it first, or
 * other sections change as well.
 */
const DESIGN = {
  accent: '#1d5c7a',
  header: { show_address: true },
  footer_text: `${ACCOUNT.name} · Licensed and insured · License 2209`,
  typography: {},
}

const createLetterheadSection = () =>
  createDocumentSection('brand_header', null, null, { design: DESIGN })
const createClosingSections = () => [
  createDocumentSection(
    'authorization',
    'Authorization',
    'By signing below, you accept this document and authorize us to start.',
  ),
  createDocumentSection('signature'),
]

const INTRODUCTION =
  'Thank you for contacting us. Here’s what we recommend for your roof and what it costs.'

/** Creates the sections of a new document template. They depend on the type of the document. */
export function createStarterSections(documentType: string): Section[] {
  // An estimate gets an empty price list and totals; a contract, or a type that isn't in this
  // list, gets a Terms section instead. The comparison is case-sensitive.
  const isPriced = ['estimate', 'quote', 'invoice', 'proposal', 'sow'].includes(documentType)
  return [
    createLetterheadSection(),
    createDocumentSection('cover'),
    createDocumentSection('party_block'),
    createDocumentSection('intro_narrative', 'Introduction', INTRODUCTION),
    ...(isPriced
      ? [
          createDocumentSection('line_items', 'Pricing', null, { items: [] }),
          createDocumentSection('totals'),
        ]
      : []),
    ...(isPriced
      ? []
      : [createDocumentSection('section', 'Terms', 'Write what both sides agree on here.')]),
    ...createClosingSections(),
  ]
}

/**
 * Here the letterhead has no design in its config, unlike in the starter sections, and no
 * authorization comes before the signature.
 */
export const createBlankTemplateSections = (): Section[] => [
  createDocumentSection('brand_header'),
  createDocumentSection('cover'),
  createDocumentSection('party_block'),
  createDocumentSection('section', 'Section', 'Write your text here.'),
  createDocumentSection('signature'),
]

const createPriceTier = (name: string, items: LineItem[], recommended = false) => ({
  name,
  items,
  recommended,
})

/**
 * The first two templates take the first four starter sections, from the letterhead to the
 * introduction, and add their own pricing. Inserting a section near the start of
 * createStarterSections therefore changes what slice(0, 4) keeps. The estimate's items add up to
 * 2,256 + 228 + 180 = 2,664, and the three options to 1,704, 2,256 and 3,452.
 */
export const TEMPLATES = [
  {
    name: 'Roof estimate',
    doc_type: 'estimate',
    status: 'active',
    is_default: 1,
    sections: [
      ...createStarterSections('estimate').slice(0, 4),
      createDocumentSection('project_meta'),
      createDocumentSection('line_items', 'Pricing', null, {
        items: [
          createLineItem('Architectural shingles, slate gray', 'bundle', 94, 24),
          createLineItem('Drip edge', 'foot', 1.9, 120),
          createLineItem('Roof inspection', 'visit', 180, 1),
        ],
      }),
      createDocumentSection('totals'),
      createDocumentSection(
        'clause',
        'Payment terms',
        'One third is due with the order. The rest is due within 14 days of our last day on site.',
      ),
      ...createClosingSections(),
    ],
  },
  {
    name: 'Quote with three options',
    doc_type: 'quote',
    status: 'active',
    is_default: 0,
    sections: [
      ...createStarterSections('quote').slice(0, 4),
      createDocumentSection('tiered_options', 'Your options', null, {
        options: [
          createPriceTier('Good', [
            createLineItem('Three-tab shingles, charcoal', 'bundle', 71, 24),
          ]),
          createPriceTier(
            'Better',
            [createLineItem('Architectural shingles, charcoal', 'bundle', 94, 24)],
            true,
          ),
          createPriceTier('Best', [
            createLineItem('Designer shingles, charcoal', 'bundle', 138, 24),
            createLineItem('Gutter cleaning', 'visit', 140, 1),
          ]),
        ],
      }),
      ...createClosingSections(),
    ],
  },
  {
    name: 'Invoice',
    doc_type: 'invoice',
    status: 'active',
    is_default: 0,
    sections: createStarterSections('invoice'),
  },
  {
    name: 'Roofing contract',
    doc_type: 'contract',
    status: 'draft',
    is_default: 0,
    sections: createStarterSections('contract'),
  },
  {
    name: 'Spring proposal 2025',
    doc_type: 'proposal',
    status: 'archived',
    is_default: 0,
    sections: createStarterSections('proposal'),
  },
]

/**
 * The items go into the section as given, without a copy. getJobLineItems builds a new array for
 * each call, so the documents of two jobs don't share one.
 */
export const buildSampleDocumentSections = (items: LineItem[]): Section[] => [
  createLetterheadSection(),
  createDocumentSection('cover'),
  createDocumentSection('party_block'),
  createDocumentSection('intro_narrative', 'Introduction', INTRODUCTION),
  createDocumentSection('line_items', 'Pricing', null, { items }),
  createDocumentSection('totals'),
  ...createClosingSections(),
]

/**
 * Entries name just the fields that differ from the blank clause in documentClauses.ts. The two
 * with is_stock: 1 are listed for all companies and can't be edited.
 */
export const CLAUSES = [
  {
    title: 'Payment terms',
    body: 'One third is due with the order. The rest is due within 14 days of our last day on site.',
    category: 'payment',
  },
  {
    title: 'Workmanship warranty',
    body: 'We guarantee our work for ten years. If one of our roofs leaks, we’ll repair it free of charge.',
    category: 'warranty',
    jurisdiction: 'OR',
  },
  {
    title: 'Hidden damage',
    body: 'If we find hidden damage after removing the old roof, we’ll agree on the extra work in writing before we continue.',
    category: 'scope',
    doc_type: 'estimate',
  },
  {
    title: 'Governing law',
    body: 'The laws of the state in which the work is done apply.',
    category: 'legal',
    is_stock: 1,
    source: 'stock',
  },
  {
    title: 'Weather delays',
    body: 'We don’t work on roofs in wind or rain. The completion date moves back by the days lost to weather.',
    category: 'schedule',
    is_stock: 1,
    source: 'stock',
  },
]

/**
 * Becomes a list of objects such as { family: 'Arial' }. A name may contain spaces, but not the
 * separator.
 */
export const FONTS =
  'Arial|Avenir|Baskerville|Calibri|Cambria|Century Gothic|Courier New|Futura|Garamond|Georgia|Gill Sans|Helvetica|Lato|Open Sans|Open Sans Condensed|Optima|Palatino|Source Serif 4|Tahoma|Times New Roman|Trebuchet MS|Verdana'
    .split('|')
    .map((family) => ({ family }))
