import type { Tone } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'

/** Types of company documents, in the order of the menus. */
export const DOCUMENT_TYPES = [
  {
    value: 'estimate',
    label: 'Estimate',
    description: 'Scope, estimated line items, totals, and approval language.',
  },
  {
    value: 'quote',
    label: 'Quote',
    description: 'Quoted products or services, pricing, validity, and acceptance.',
  },
  {
    value: 'invoice',
    label: 'Invoice',
    description: 'Invoice details, charges, amount due, and payment instructions.',
  },
  {
    value: 'proposal',
    label: 'Proposal',
    description: 'Executive summary, objectives, approach, investment, and next steps.',
  },
  {
    value: 'sow',
    label: 'Statement of Work',
    description: 'Scope, deliverables, milestones, responsibilities, and acceptance criteria.',
  },
  {
    value: 'contract',
    label: 'Contract',
    description: 'Services, fees, term, confidentiality, IP, and general terms.',
  },
  {
    value: 'nda',
    label: 'NDA',
    description: 'Confidential information, permitted use, protection, return, and term.',
  },
  {
    value: 'employment_agreement',
    label: 'Employment Agreement',
    description: 'Position, duties, compensation, policies, and separation terms.',
  },
  {
    value: 'spec',
    label: 'Specification',
    description: 'Requirements, materials, standards, testing, and documentation.',
  },
  {
    value: 'release',
    label: 'Release',
    description: 'Rights granted, limitations, and acknowledgment language.',
  },
  {
    value: 'letter',
    label: 'Letter',
    description: 'Business letter structure with date, subject, body, and closing.',
  },
  {
    value: 'other',
    label: 'Document',
    description: 'A flexible company document with editable sections and signature.',
  },
] as const

export const getDocumentTypeLabel = (type: string): string =>
  DOCUMENT_TYPES.find(({ value }) => value === type)?.label ?? type

/** The kind of a document's block. It determines which fields and buttons the block's card has. */
type BlockKind =
  | 'brand'
  | 'text'
  | 'variable'
  | 'pricebook'
  | 'auto'
  | 'clause'
  | 'collateral'
  | 'esign'

interface BlockTypeDetails {
  label: string
  badge: string
  kind: BlockKind
  hint: string
}

const createTextBlockDetails = (label: string, hint = 'editable'): BlockTypeDetails => ({
  label,
  badge: 'text',
  kind: 'text',
  hint,
})

const BLOCKS: Readonly<Record<string, BlockTypeDetails>> = {
  brand_header: {
    label: 'Letterhead',
    badge: 'brand',
    kind: 'brand',
    hint: 'logo & contact · auto',
  },
  cover: createTextBlockDetails('Title'),
  intro_narrative: createTextBlockDetails('Introduction', 'boilerplate · edit here'),
  party_block: {
    label: 'Prepared for',
    badge: 'variable',
    kind: 'variable',
    hint: 'fills from the job · per send',
  },
  project_meta: {
    label: 'Project details',
    badge: 'variable',
    kind: 'variable',
    hint: 'fills from the job · per send',
  },
  section: createTextBlockDetails('Section'),
  line_items: {
    label: 'Pricing',
    badge: 'pricebook',
    kind: 'pricebook',
    hint: 'line items from your pricebook',
  },
  tiered_options: {
    label: 'Good / Better / Best',
    badge: 'pricebook',
    kind: 'pricebook',
    hint: 'three options · per job',
  },
  totals: { label: 'Totals', badge: 'auto', kind: 'auto', hint: 'calculated from line items' },
  authorization: createTextBlockDetails('Authorization'),
  clause: { label: 'Terms', badge: 'clause', kind: 'clause', hint: 'from clause library' },
  stock_collateral: {
    label: 'Collateral',
    badge: 'collateral',
    kind: 'collateral',
    hint: 'inserted brochure page',
  },
  signature: { label: 'Signature', badge: 'e-sign', kind: 'esign', hint: 'accept & date' },
  esign_audit: {
    label: 'E-sign audit',
    badge: 'e-sign',
    kind: 'esign',
    hint: 'appended on signing',
  },
  custom: createTextBlockDetails('Section'),
}

export const getBlockTypeDetails = (type: string): BlockTypeDetails =>
  (Object.hasOwn(BLOCKS, type) ? BLOCKS[type] : undefined) ?? createTextBlockDetails(type)

/** The types of document blocks that the "Add a section" dialog offers. */
export const ADDABLE_BLOCKS = [
  'section',
  'intro_narrative',
  'line_items',
  'tiered_options',
  'stock_collateral',
  'custom',
] as const

export type AddableBlock = (typeof ADDABLE_BLOCKS)[number]

const STATUSES: Readonly<Record<string, { label: string; tone: Tone }>> = {
  draft: { label: 'Draft', tone: 'neutral' },
  final: { label: 'Active', tone: 'info' },
  sent: { label: 'Sent', tone: 'warning' },
  signed: { label: 'Signed', tone: 'success' },
  void: { label: 'Void', tone: 'error' },
}

/** Returns the label and color for the status of a generated document. */
export const getDocumentStatusBadge = (status: string): { label: string; tone: Tone } =>
  (Object.hasOwn(STATUSES, status) ? STATUSES[status] : undefined) ?? {
    label: titleCaseKey(status),
    tone: 'neutral',
  }

/** File types from which a document template can be created. */
export const IMPORT_KINDS = ['pdf', 'doc', 'docx'] as const

/** Today's date in the format used in documents: "Dec 19, 2026". */
export const formatTodayForDocument = (): string => formatDate(Date.now())

/** Whether a value is a color in the format in which documents store it: "#" and six hex digits. */
export const isDocumentColor = (value: unknown): value is string =>
  typeof value === 'string' && /^#[\da-f]{6}$/i.test(value)
