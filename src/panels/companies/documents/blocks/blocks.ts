import type { BlockConfig, Clause, DocumentBlock, Recipient } from '../records.ts'
import { blockWords, type AddableBlock } from '../vocabulary.ts'
import { emptyTiers } from './pricing.ts'

/** The editable fields of a section. `config` is always replaced as a whole. */
export type BlockPatch = Partial<
  Pick<DocumentBlock, 'title' | 'body' | 'is_visible' | 'config' | 'clause'>
>

export const nameOf = ({ title, block_type }: DocumentBlock): string =>
  title || blockWords(block_type).label

export const patchBlock = (
  blocks: readonly DocumentBlock[],
  id: number,
  patch: Partial<DocumentBlock>,
): DocumentBlock[] => blocks.map((block) => (block.id === id ? { ...block, ...patch } : block))

/** Moves a section up or down by one. Returns null if it's already the first or last one. */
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

export const inOrder = (
  blocks: readonly DocumentBlock[],
  order: readonly number[],
): DocumentBlock[] => blocks.toSorted((one, two) => order.indexOf(one.id) - order.indexOf(two.id))

const NOBODY: Recipient = { name: '', address: '', email: '' }

/** Recipient of a section. Fields that it doesn't set come from the document. */
export function recipientIn(
  config: BlockConfig | null | undefined,
  whole: Recipient = NOBODY,
): Recipient {
  const own = config?.prepared_for ?? NOBODY
  return {
    name: own.name || whole.name,
    address: own.address || whole.address,
    email: own.email || whole.email,
  }
}

/** Recipient of a document, from its first "Prepared for" section. */
export const recipientOf = (blocks: readonly DocumentBlock[], whole?: Recipient): Recipient =>
  recipientIn(blocks.find(({ block_type }) => block_type === 'party_block')?.config, whole)

/** Creates an unsaved section for the end of the list. */
export function newBlock(
  place: { id: number; editor_key: string; count: number },
  type: AddableBlock,
): DocumentBlock {
  const { label, kind } = blockWords(type)
  return {
    ...blankBlock(place),
    block_type: type,
    title: label,
    source: kind === 'pricebook' ? 'pricelist' : 'manual',
    body: ['section', 'intro_narrative', 'custom'].includes(type)
      ? 'Add your document text here.'
      : null,
    config:
      type === 'line_items'
        ? { items: [] }
        : type === 'tiered_options'
          ? { options: emptyTiers() }
          : null,
  }
}

export const newClauseBlock = (
  place: { id: number; editor_key: string; count: number },
  clause: Clause,
): DocumentBlock => ({ ...blankBlock(place), block_type: 'clause', ...clauseFields(clause) })

/** The fields of a section that contains this clause. */
export const clauseFields = ({ id, slug, title, body, jurisdiction, is_stock }: Clause) => ({
  title,
  source: 'clause_library',
  clause_id: id,
  jurisdiction,
  body: body || null,
  clause: { id, slug, title, body, jurisdiction, is_stock },
})

const blankBlock = ({ id, editor_key, count }: { id: number; editor_key: string; count: number }) =>
  ({
    id,
    editor_key,
    sort_order: (count + 1) * 10,
    is_visible: 1,
    is_conditional: 0,
    clause: null,
    clause_id: null,
    jurisdiction: null,
    tier: null,
    config: null,
  }) as const
