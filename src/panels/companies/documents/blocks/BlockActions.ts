import type { Clause, DocumentBlock } from '../records.ts'
import type { AddableBlock } from '../vocabulary.ts'
import type { BlockPatch } from './blocks.ts'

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
   * Changes a block. Rejects if the change can't be saved, so that the field displays the error.
   */
  patchBlock: (id: number, getPatch: GetBlockPatch) => Promise<void>
  /** The same for buttons, which have no place for an error. The editor displays it. */
  patchBlockAndShowError: (id: number, getPatch: GetBlockPatch) => void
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
