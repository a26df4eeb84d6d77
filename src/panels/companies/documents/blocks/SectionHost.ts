import type { Clause, DocumentBlock } from '../records.ts'
import type { AddableBlock } from '../vocabulary.ts'
import type { BlockPatch } from './blocks.ts'

/** Works out a change from the section as it is by then. */
export type ChangeBlock = (block: DocumentBlock) => BlockPatch

/**
 * What the sections of a template and of a document are edited through: a template sends requests, a
 * document changes its working copy. It stays the same from drawing to drawing.
 */
export interface SectionHost {
  /** A document has texts of its own; those of a template are used again and again. */
  isDocument: boolean
  companyId: number
  /** Saves what a field holds once it is left. Fails with the reason, for the field to show. */
  write: (id: number, change: ChangeBlock) => Promise<void>
  /** What was pressed: the host shows why it failed. */
  change: (id: number, change: ChangeBlock) => void
  move: (id: number, step: -1 | 1) => void
  remove: (id: number) => void
  add: (type: AddableBlock) => void
  addClause: (clause: Clause) => void
  replaceClause: (id: number, clause: Clause) => void
  /** Shows the section on the page. */
  show: (id: number) => void
  /** A field differs from what the document has. */
  onTyping: (field: string, isTyping: boolean) => void
  /** Leads to the company's price book. */
  openPricebook?: (() => void) | undefined
}

/** What a chooser over the sections is open for. */
export type ChooserTarget =
  | { what: 'section' }
  | { what: 'clause'; replaced: number | null }
  | { what: 'item'; id: number; at: number | null }
  | { what: 'recipient'; id: number; source: RecipientSource }

export const RECIPIENT_SOURCES = [
  { value: 'manual', label: 'Type it in' },
  { value: 'contact', label: 'Contacts' },
  { value: 'team', label: 'Users' },
  { value: 'crm', label: 'CRM' },
] as const

export type RecipientSource = (typeof RECIPIENT_SOURCES)[number]['value']
