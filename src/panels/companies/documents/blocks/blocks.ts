import type { BlockConfig, Clause, DocumentBlock, Recipient } from '../records.ts'
import { getBlockTypeDetails, type AddableBlock } from '../vocabulary.ts'
import { getEmptyPriceTiers } from './pricing.ts'

/** The editable fields of a document's block. `config` is always replaced as a whole. */
export type BlockPatch = Partial<
  Pick<DocumentBlock, 'title' | 'body' | 'is_visible' | 'config' | 'clause'>
>

export const getBlockName = ({ title, block_type }: DocumentBlock): string =>
  title || getBlockTypeDetails(block_type).label

export const patchBlockInList = (
  blocks: readonly DocumentBlock[],
  id: number,
  patch: Partial<DocumentBlock>,
): DocumentBlock[] => blocks.map((block) => (block.id === id ? { ...block, ...patch } : block))

/**
 * Moves a block of a document up or down by one. Returns null if it's already the first or last
 * one.
 */
export function moveBlock(
  blocks: readonly DocumentBlock[],
  id: number,
  step: -1 | 1,
): DocumentBlock[] | null {
  const from = blocks.findIndex((block) => block.id === id)
  const [moved, other] = [blocks[from], blocks[from + step]]
  if (!moved || !other) return null
  return blocks.map((block) => (block === moved ? other : block === other ? moved : block))
}

export const sortBlocksByIds = (
  blocks: readonly DocumentBlock[],
  orderedIds: readonly number[],
): DocumentBlock[] =>
  blocks.toSorted((one, two) => orderedIds.indexOf(one.id) - orderedIds.indexOf(two.id))

const EMPTY_RECIPIENT: Recipient = { name: '', address: '', email: '' }

/**
 * Returns the recipient that a "Prepared for" block displays. Details that the block doesn't set
 * come from the document.
 */
export function getBlockRecipient(
  config: BlockConfig | null | undefined,
  documentRecipient: Recipient = EMPTY_RECIPIENT,
): Recipient {
  const own = config?.prepared_for ?? EMPTY_RECIPIENT
  return {
    name: own.name || documentRecipient.name,
    address: own.address || documentRecipient.address,
    email: own.email || documentRecipient.email,
  }
}

/** Returns the recipient of a document, as displayed in its first "Prepared for" block. */
export const getRecipientFromBlocks = (
  blocks: readonly DocumentBlock[],
  documentRecipient?: Recipient,
): Recipient =>
  getBlockRecipient(
    blocks.find(({ block_type }) => block_type === 'party_block')?.config,
    documentRecipient,
  )

/** What differs between two new blocks of the same type. */
export type NewBlockIdentity = Pick<DocumentBlock, 'id' | 'editor_key' | 'sort_order'>

const NEW_BLOCK = {
  is_visible: 1,
  is_conditional: 0,
  clause: null,
  clause_id: null,
  jurisdiction: null,
  tier: null,
  config: null,
} as const

/** Creates a block that can be added to the end of a document. It isn't saved yet. */
export function createBlock(identity: NewBlockIdentity, type: AddableBlock): DocumentBlock {
  const { label, kind } = getBlockTypeDetails(type)
  return {
    ...NEW_BLOCK,
    ...identity,
    block_type: type,
    title: label,
    source: kind === 'pricebook' ? 'pricelist' : 'manual',
    body: ['section', 'intro_narrative', 'custom'].includes(type)
      ? 'Add your document text here.'
      : null,
    config: getInitialConfig(type),
  }
}

function getInitialConfig(type: AddableBlock): BlockConfig | null {
  if (type === 'line_items') return { items: [] }
  if (type === 'tiered_options') return { options: getEmptyPriceTiers() }
  return null
}

export const createClauseBlock = (identity: NewBlockIdentity, clause: Clause): DocumentBlock => ({
  ...NEW_BLOCK,
  ...identity,
  block_type: 'clause',
  ...getClauseBlockFields(clause),
})

/** Returns the fields to change in a block of a document, so that it contains this clause. */
export const getClauseBlockFields = ({
  id,
  slug,
  title,
  body,
  jurisdiction,
  is_stock,
}: Clause) => ({
  title,
  source: 'clause_library',
  clause_id: id,
  jurisdiction,
  body: body || null,
  clause: { id, slug, title, body, jurisdiction, is_stock },
})
