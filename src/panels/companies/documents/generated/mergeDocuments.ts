import { mergeItems } from '../../../../kit/data/index.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { DocumentBlock, OpenDocument } from '../records.ts'

/**
 * What the user has made of a document, over what others have saved meanwhile: each field and each
 * section by itself, and their order. `before` is what the user began from.
 */
export function mergeDocuments(
  before: OpenDocument,
  mine: OpenDocument,
  latest: OpenDocument,
): OpenDocument {
  const blocks = mergeItems(before.editor.blocks, mine.editor.blocks, latest.editor.blocks, {
    keyOf,
    contentOf,
  })
  return {
    ...pick(before, mine, latest),
    editor: {
      ...pick(before.editor, mine.editor, latest.editor),
      vars: pick(before.editor.vars, mine.editor.vars, latest.editor.vars),
      blocks: blocks.map((block, index) => ({ ...block, sort_order: (index + 1) * 10 })),
    },
  }
}

/** Each field from the user who has changed it. */
function pick<Fields extends object>(before: Fields, mine: Fields, latest: Fields): Fields {
  const names = Object.keys(mine) as (keyof Fields)[]
  const changed = names.filter((name) => !sameJsonContent(mine[name], before[name]))
  return { ...latest, ...Object.fromEntries(changed.map((name) => [name, mine[name]])) }
}

/** A new section has no lasting id before it is saved. */
const keyOf = ({ editor_key }: DocumentBlock) => editor_key

const contentOf = ({ id: _, sort_order: __, ...content }: DocumentBlock) => content
