import type { Clause, DocumentBlock } from '../records.ts'
import type { AddableBlock } from '../vocabulary.ts'
import type { BlockPatch } from './blocks.ts'
import type { TierIndex } from './pricing.ts'

/** Returns a change to a document's section, based on the section's latest version. */
export type ChangeBlock = (block: DocumentBlock) => BlockPatch

/**
 * Functions for editing the sections of a template or document. In a template, each change sends a
 * request. In a document, it only changes the unsaved copy. The object stays the same on every
 * render.
 */
export interface SectionActions {
  /**
   * Whether a document for one customer is edited. False for a template, whose texts are reused for
   * every new document.
   */
  isDocument: boolean
  companyId: number
  /**
   * Saves a text field of a section on blur. If saving fails, it rejects with the message that the
   * field displays.
   */
  saveField: (id: number, change: ChangeBlock) => Promise<void>
  /**
   * Changes a section after a click, for example on the button that hides it. If the change can't
   * be saved, the editor displays the error.
   */
  change: (id: number, change: ChangeBlock) => void
  move: (id: number, step: -1 | 1) => void
  remove: (id: number) => void
  add: (type: AddableBlock) => void
  addClause: (clause: Clause) => void
  replaceClause: (id: number, clause: Clause) => void
  /** Scrolls the document's page to the section. */
  show: (id: number) => void
  /** Reports whether a field has unsaved input. */
  onTyping: (field: string, isTyping: boolean) => void
  /** Opens the company's price book. */
  openPricebook?: (() => void) | undefined
}

/** What the user is choosing in the open dialog. */
export type ChooserTarget =
  | { what: 'section' }
  | { what: 'clause'; replacedId: number | null }
  | { what: 'item'; id: number; tierIndex: TierIndex }
  | { what: 'recipient'; id: number; source: RecipientSource }

export const RECIPIENT_SOURCES = [
  { value: 'manual', label: 'Type it in' },
  { value: 'contact', label: 'Contacts' },
  { value: 'team', label: 'Users' },
  { value: 'crm', label: 'CRM' },
] as const

export type RecipientSource = (typeof RECIPIENT_SOURCES)[number]['value']
