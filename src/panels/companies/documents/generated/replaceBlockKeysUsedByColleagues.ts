import type { OpenDocument } from '../records.ts'
import { getBlockKeys, type NewBlockIds } from './createNewBlockIds.ts'

interface KeyReplacementOptions {
  /** The latest saved version, into which the document will be merged. */
  latest: OpenDocument
  /** The document as the user has submitted it last. */
  previouslySubmittedDocument: OpenDocument
  newBlockIds: NewBlockIds
}

/**
 * Gives new keys to the user's new blocks whose keys are also used by a colleague. Otherwise, merging
 * the documents would treat them as one block:
 *
 * 1. Ann and Ben open the same document, and both add a block. Both blocks get the key
 *    "document-5-100000".
 * 2. Ann saves her document.
 * 3. Ben saves his. Before it's merged with Ann's, his block gets the key "document-5-100001".
 */
export function replaceBlockKeysUsedByColleagues(
  document: OpenDocument,
  { latest, previouslySubmittedDocument, newBlockIds }: KeyReplacementOptions,
): OpenDocument {
  const { blocks } = document.editor
  const latestBlocks = latest.editor.blocks
  const latestKeys = getBlockKeys(latestBlocks)
  // If the response to the previous save was lost, the latest version may already contain the user's
  // own new blocks.
  const ownKeys = getBlockKeys(previouslySubmittedDocument.editor.blocks)
  const isUsedByColleague = (key: string) => latestKeys.has(key) && !ownKeys.has(key)

  if (!blocks.some(({ editor_key }) => isUsedByColleague(editor_key))) return document
  const blocksWithUniqueKeys = blocks.map((block) => {
    if (!isUsedByColleague(block.editor_key)) return block
    const { editor_key } = newBlockIds.create([...blocks, ...latestBlocks])
    return { ...block, editor_key }
  })
  return { ...document, editor: { ...document.editor, blocks: blocksWithUniqueKeys } }
}
