import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { DocumentBlock, OpenDocument } from '../records.ts'

/**
 * What the user has made of a document, over what others have saved meanwhile: each field and each
 * section by itself, and their order. `before` is what the user began from.
 */
export function layOver(
  before: OpenDocument,
  mine: OpenDocument,
  latest: OpenDocument,
): OpenDocument {
  return {
    ...pick(before, mine, latest),
    editor: {
      ...pick(before.editor, mine.editor, latest.editor),
      vars: pick(before.editor.vars, mine.editor.vars, latest.editor.vars),
      blocks: mergeBlocks(before.editor.blocks, mine.editor.blocks, latest.editor.blocks),
    },
  }
}

/** Each field from the user who has changed it. */
function pick<Fields extends object>(before: Fields, mine: Fields, latest: Fields): Fields {
  const names = Object.keys(mine) as (keyof Fields)[]
  const changed = names.filter((name) => !sameJsonContent(mine[name], before[name]))
  return { ...latest, ...Object.fromEntries(changed.map((name) => [name, mine[name]])) }
}

function mergeBlocks(
  before: readonly DocumentBlock[],
  mine: readonly DocumentBlock[],
  latest: readonly DocumentBlock[],
): DocumentBlock[] {
  const [old, own, theirs] = [byKey(before), byKey(mine), byKey(latest)]
  const choose = (key: string): DocumentBlock[] => {
    const [was, here, there] = [old.get(key), own.get(key), theirs.get(key)]
    if (!here) return was || !there ? [] : [there]
    const isTouched = !was || !sameJsonContent(contentOf(here), contentOf(was))
    if (!there) return isTouched ? [here] : []
    return [isTouched ? { ...here, id: there.id } : there]
  }
  const common = (key: string) => old.has(key) && own.has(key)
  const isMoved = !sameJsonContent([...own.keys()].filter(common), [...old.keys()].filter(common))
  const keys = isMoved ? weave(own, theirs) : weave(theirs, own)
  return keys.flatMap(choose).map((block, place) => ({ ...block, sort_order: (place + 1) * 10 }))
}

type Blocks = ReadonlyMap<string, DocumentBlock>

/** A new section has no lasting id before it is saved. */
const keyOf = ({ editor_key, id }: DocumentBlock) => editor_key ?? String(id)

const byKey = (blocks: readonly DocumentBlock[]): Blocks =>
  new Map(blocks.map((block) => [keyOf(block), block]))

const contentOf = ({ id: _, sort_order: __, ...content }: DocumentBlock) => content

/** The keys of the first in their order, and what only the other has behind its neighbour there. */
function weave(first: Blocks, other: Blocks): string[] {
  const keys = [...first.keys()]
  let last = -1
  for (const key of other.keys()) {
    const known = keys.indexOf(key)
    if (known < 0) keys.splice(last + 1, 0, key)
    last = known < 0 ? last + 1 : known
  }
  return keys
}
