import type { DocumentBlock } from '../records.ts'

/**
 * Temporary id of the first new block in a document. Those of further blocks count down from here,
 * until the service assigns real ids.
 */
const FIRST_NEW_ID = -100_000

export type NewBlockIds = ReturnType<typeof createNewBlockIds>

/** Creates ids and keys for the new blocks of an open document. */
export function createNewBlockIds(documentId: number, initialBlocks: readonly DocumentBlock[]) {
  let nextId = FIRST_NEW_ID
  /**
   * Keys of all blocks that the document has ever had while it was open. Even the keys of removed
   * blocks aren't reused, because a colleague may still be editing them.
   */
  const usedKeys = getBlockKeys(initialBlocks)
  const markKeysAsUsed = (blocks: readonly DocumentBlock[]) => {
    for (const key of getBlockKeys(blocks)) usedKeys.add(key)
  }
  const getKey = (id: number) => `document-${documentId}-${Math.abs(id)}`
  return {
    markKeysAsUsed,

    /** Returns an id and a key that no other block has or had, including the `existingBlocks`. */
    create(existingBlocks: readonly DocumentBlock[]) {
      markKeysAsUsed(existingBlocks)
      while (usedKeys.has(getKey(nextId))) nextId--
      const id = nextId--
      return { id, editor_key: getKey(id) }
    },
  }
}

export const getBlockKeys = (blocks: readonly DocumentBlock[]) =>
  new Set(blocks.map(({ editor_key }) => editor_key))
