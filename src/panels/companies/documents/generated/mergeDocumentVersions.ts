import { mergeListEdits } from '../../../../kit/data/index.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { DocumentBlock, OpenDocument } from '../records.ts'

/**
 * Merges the user's changes to a document with those that colleagues have saved in the meantime.
 * Compares each field, each block, and the order of the blocks. `before` is the version that the
 * user started from.
 */
export function mergeDocumentVersions(
  before: OpenDocument,
  mine: OpenDocument,
  latest: OpenDocument,
): OpenDocument {
  const blocks = mergeListEdits(before.editor.blocks, mine.editor.blocks, latest.editor.blocks, {
    getKey: getBlockKey,
    getContent: omitBlockIdAndOrder,
  })
  return {
    ...mergeChangedFields(before, mine, latest),
    editor: {
      ...mergeChangedFields(before.editor, mine.editor, latest.editor),
      vars: mergeChangedFields(before.editor.vars, mine.editor.vars, latest.editor.vars),
      blocks: blocks.map((block, index) => ({ ...block, sort_order: (index + 1) * 10 })),
    },
  }
}

/** Returns the latest saved fields, with the user's own changes applied to them. */
function mergeChangedFields<Fields extends object>(
  before: Fields,
  mine: Fields,
  latest: Fields,
): Fields {
  const names = Object.keys(mine) as (keyof Fields)[]
  const changed = names.filter((name) => !sameJsonContent(mine[name], before[name]))
  return { ...latest, ...Object.fromEntries(changed.map((name) => [name, mine[name]])) }
}

/**
 * Returns the key by which a document's block is found in another version. New blocks have no
 * permanent id until they are saved.
 */
const getBlockKey = ({ editor_key }: DocumentBlock) => editor_key

const omitBlockIdAndOrder = ({ id: _, sort_order: __, ...content }: DocumentBlock) => content
