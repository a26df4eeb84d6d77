import { mergeItems } from '../../../../kit/data/index.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { DocumentBlock, OpenDocument } from '../records.ts'

/**
 * Merges the user's changes with those that colleagues have saved in the meantime: each field, each
 * section, and the order. `before` is the version that the user started from.
 */
export function mergeDocuments(
  before: OpenDocument,
  mine: OpenDocument,
  latest: OpenDocument,
): OpenDocument {
  const blocks = mergeItems(before.editor.blocks, mine.editor.blocks, latest.editor.blocks, {
    getKey: getSectionKey,
    getContent: getSectionContent,
  })
  return {
    ...mergeFields(before, mine, latest),
    editor: {
      ...mergeFields(before.editor, mine.editor, latest.editor),
      vars: mergeFields(before.editor.vars, mine.editor.vars, latest.editor.vars),
      blocks: blocks.map((block, index) => ({ ...block, sort_order: (index + 1) * 10 })),
    },
  }
}

/** Returns the latest fields, overwritten with those that the user has changed. */
function mergeFields<Fields extends object>(before: Fields, mine: Fields, latest: Fields): Fields {
  const names = Object.keys(mine) as (keyof Fields)[]
  const changed = names.filter((name) => !sameJsonContent(mine[name], before[name]))
  return { ...latest, ...Object.fromEntries(changed.map((name) => [name, mine[name]])) }
}

/** Sections are matched by key, because a new one has no permanent id until it is saved. */
const getSectionKey = ({ editor_key }: DocumentBlock) => editor_key

const getSectionContent = ({ id: _, sort_order: __, ...content }: DocumentBlock) => content
