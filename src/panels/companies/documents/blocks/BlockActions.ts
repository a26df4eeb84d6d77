import type { Clause, DocumentBlock } from '../records.ts'
import type { AddableBlock } from '../vocabulary.ts'
import type { BlockPatch } from './blocks.ts'
import type { TierIndex } from './pricing.ts'

/** Returns the fields of a block to change, based on the block's latest version. */
export type GetBlockPatch = (latestBlock: DocumentBlock) => BlockPatch

/**
 * Functions for editing the blocks of a template or document. In a template, each change sends a
 * request. In a document, it only changes the unsaved copy. The object stays the same on every
 * render.
 */
export interface BlockActions {
  /**
   * Whether a document for one customer is edited. False for a template, whose texts are reused for
   * every new document.
   */
  isDocument: boolean
  companyId: number
  /**
   * Saves a text field of a block on blur. If saving fails, it rejects with the message that the
   * field displays.
   */
  saveField: (id: number, getPatch: GetBlockPatch) => Promise<void>
  /**
   * Changes a block after a click, for example on the button that hides it. If the change can't be
   * saved, the editor displays the error.
   */
  change: (id: number, getPatch: GetBlockPatch) => void
  move: (id: number, step: -1 | 1) => void
  remove: (id: number) => void
  add: (type: AddableBlock) => void
  addClause: (clause: Clause) => void
  replaceClause: (id: number, clause: Clause) => void
  /** Scrolls the document's page to the block. */
  showOnPage: (id: number) => void
  /** Reports whether a field has unsaved input. */
  onTyping: (fieldName: string, isTyping: boolean) => void
  /** Opens the company's price book. */
  openPricebook?: (() => void) | undefined
}

/** What the user is choosing in the open dialog. */
export type ChooserTarget =
  | { what: 'block type' }
  | { what: 'clause'; replacedBlockId: number | null }
  | { what: 'line item'; blockId: number; tierIndex: TierIndex }
  | { what: 'recipient'; blockId: number; source: RecipientSource }

export const RECIPIENT_SOURCES = [
  { value: 'manual', label: 'Type it in' },
  { value: 'contact', label: 'Contacts' },
  { value: 'team', label: 'Users' },
  { value: 'crm', label: 'CRM' },
] as const

export type RecipientSource = (typeof RECIPIENT_SOURCES)[number]['value']
