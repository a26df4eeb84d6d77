import type { Clause, DocumentBlock } from '../records.ts'
import type { AddableBlock } from '../vocabulary.ts'
import type { BlockPatch } from './blocks.ts'

/** Computes a change from the latest version of the section. */
export type ChangeBlock = (block: DocumentBlock) => BlockPatch

/**
 * Functions for editing sections. In a template, each change sends a request. In a document, it
 * only updates the working copy. The object stays the same on every render.
 */
export interface SectionHost {
  /**
   * True if a document is edited, false for a template, whose texts are reused for every new
   * document.
   */
  isDocument: boolean
  companyId: number
  /** Saves a field on blur. If it fails, it rejects with the message that the field displays. */
  saveField: (id: number, change: ChangeBlock) => Promise<void>
  /** Saves the result of a click. If it fails, the host displays the error. */
  change: (id: number, change: ChangeBlock) => void
  move: (id: number, step: -1 | 1) => void
  remove: (id: number) => void
  add: (type: AddableBlock) => void
  addClause: (clause: Clause) => void
  replaceClause: (id: number, clause: Clause) => void
  /** Scrolls the page to the section. */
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
  | { what: 'item'; id: number; tierIndex: number | null }
  | { what: 'recipient'; id: number; source: RecipientSource }

export const RECIPIENT_SOURCES = [
  { value: 'manual', label: 'Type it in' },
  { value: 'contact', label: 'Contacts' },
  { value: 'team', label: 'Users' },
  { value: 'crm', label: 'CRM' },
] as const

export type RecipientSource = (typeof RECIPIENT_SOURCES)[number]['value']
