import type { DocumentBlock, LineItem } from '../../../src/panels/companies/documents/records.ts'
import { ACCOUNT, JOBS } from '../../company/company.ts'

export type Section = Pick<DocumentBlock, 'block_type'> & Partial<DocumentBlock>

/** A section as the service stores it, before it has an ID. */
export const section = (
  block_type: string,
  title: string | null = null,
  body: string | null = null,
  config: DocumentBlock['config'] = null,
): Section => ({ block_type, title, body, config, is_visible: 1, source: 'generated' })

const line = (name: string, unit: string, price: number, qty: number): LineItem => ({
  name,
  unit,
  price,
  qty,
})

const MATERIAL: Record<string, LineItem[]> = {
  'Asphalt shingles': [
    line('Architectural shingles, slate gray', 'bundle', 94, 10),
    line('Chimney flashing', 'piece', 12.5, 8),
    line('Drip edge', 'foot', 1.9, 40),
  ],
  'Aluminum gutters': [
    line('Aluminum gutter, 5 in', 'foot', 11.5, 160),
    line('Downspouts', 'piece', 45, 8),
  ],
  Slate: [line('Natural slate, Welsh blue', 'square', 690, 24)],
}

/**
 * The line items of a job's quote: first the material, then the crew's work for the rest of the
 * sum.
 */
export function linesOf({ material, quote }: (typeof JOBS)[number]): LineItem[] {
  const parts = MATERIAL[material] ?? []
  const spent = parts.reduce((sum, { price, qty }) => sum + Number(price) * Number(qty), 0)
  return [...parts, line('Crew on site, old roof taken away', 'job', quote.amount - spent, 1)]
}

const DESIGN = {
  accent: '#1d5c7a',
  header: { show_address: true },
  footer_text: `${ACCOUNT.name} · Licensed and insured · License 2209`,
  typography: {},
}

const letterhead = () => section('brand_header', null, null, { design: DESIGN })
const end = () => [
  section(
    'authorization',
    'Authorization',
    'By signing below you accept this document and ask us to begin.',
  ),
  section('signature'),
]

const INTRODUCTION =
  'Thank you for asking us. Below you find what we suggest for your roof, and what it costs.'

/** The sections of a new template, for each type of document. */
export function starterSections(type: string): Section[] {
  const isPriced = ['estimate', 'quote', 'invoice', 'proposal', 'sow'].includes(type)
  return [
    letterhead(),
    section('cover'),
    section('party_block'),
    section('intro_narrative', 'Introduction', INTRODUCTION),
    ...(isPriced ? [section('line_items', 'Pricing', null, { items: [] }), section('totals')] : []),
    ...(isPriced ? [] : [section('section', 'Terms', 'Write here what both sides agree on.')]),
    ...end(),
  ]
}

export const blankSections = (): Section[] => [
  section('brand_header'),
  section('cover'),
  section('party_block'),
  section('section', 'Section', 'Write your text here.'),
  section('signature'),
]

const tier = (name: string, items: LineItem[], recommended = false) => ({
  name,
  items,
  recommended,
})

export const TEMPLATES = [
  {
    name: 'Roof estimate',
    doc_type: 'estimate',
    status: 'active',
    is_default: 1,
    sections: [
      ...starterSections('estimate').slice(0, 4),
      section('project_meta'),
      section('line_items', 'Pricing', null, {
        items: [
          line('Architectural shingles, slate gray', 'bundle', 94, 24),
          line('Drip edge', 'foot', 1.9, 120),
          line('Roof inspection', 'visit', 180, 1),
        ],
      }),
      section('totals'),
      section(
        'clause',
        'Payment terms',
        'A third with the order, the rest within 14 days of the last day on site.',
      ),
      ...end(),
    ],
  },
  {
    name: 'Quote with three options',
    doc_type: 'quote',
    status: 'active',
    is_default: 0,
    sections: [
      ...starterSections('quote').slice(0, 4),
      section('tiered_options', 'Your options', null, {
        options: [
          tier('Good', [line('Three-tab shingles, charcoal', 'bundle', 71, 24)]),
          tier('Better', [line('Architectural shingles, charcoal', 'bundle', 94, 24)], true),
          tier('Best', [
            line('Designer shingles, charcoal', 'bundle', 138, 24),
            line('Gutter cleaning', 'visit', 140, 1),
          ]),
        ],
      }),
      ...end(),
    ],
  },
  {
    name: 'Invoice',
    doc_type: 'invoice',
    status: 'active',
    is_default: 0,
    sections: starterSections('invoice'),
  },
  {
    name: 'Roofing contract',
    doc_type: 'contract',
    status: 'draft',
    is_default: 0,
    sections: starterSections('contract'),
  },
  {
    name: 'Spring proposal 2025',
    doc_type: 'proposal',
    status: 'archived',
    is_default: 0,
    sections: starterSections('proposal'),
  },
]

export const documentSections = (items: LineItem[]): Section[] => [
  letterhead(),
  section('cover'),
  section('party_block'),
  section('intro_narrative', 'Introduction', INTRODUCTION),
  section('line_items', 'Pricing', null, { items }),
  section('totals'),
  ...end(),
]

export const CLAUSES = [
  {
    title: 'Payment terms',
    body: 'A third with the order, the rest within 14 days of the last day on site.',
    category: 'payment',
  },
  {
    title: 'Workmanship warranty',
    body: 'We stand behind our work for ten years. Should a roof of ours leak, we come and mend it without a charge.',
    category: 'warranty',
    jurisdiction: 'OR',
  },
  {
    title: 'Hidden damage',
    body: 'What nobody could see before the old roof came off is agreed on in writing before we go on.',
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
    body: 'Nobody works on a roof in wind or rain. The last day moves by as many days as the weather takes.',
    category: 'schedule',
    is_stock: 1,
    source: 'stock',
  },
]

export const FONTS =
  'Arial|Avenir|Baskerville|Calibri|Cambria|Century Gothic|Courier New|Futura|Garamond|Georgia|Gill Sans|Helvetica|Lato|Open Sans|Open Sans Condensed|Optima|Palatino|Source Serif 4|Tahoma|Times New Roman|Trebuchet MS|Verdana'
    .split('|')
    .map((family) => ({ family }))
