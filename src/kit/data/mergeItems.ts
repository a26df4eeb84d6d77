import { sameJsonContent } from '../../lib/sameJsonContent.ts'

interface Described<Item> {
  /** The same for everybody, whatever has been changed. */
  keyOf: (item: Item) => string
  /** What counts as a change of it; its place doesn't. */
  contentOf?: (item: Item) => unknown
}

/**
 * An ordered list that two people have changed: each item from whoever has changed it, and their
 * order. `before` is what stood there when the user began.
 */
export function mergeItems<Item extends { id: unknown }>(
  before: readonly Item[],
  mine: readonly Item[],
  latest: readonly Item[],
  { keyOf, contentOf = (item) => item }: Described<Item>,
): Item[] {
  const byKey = (items: readonly Item[]) => new Map(items.map((item) => [keyOf(item), item]))
  const [old, own, theirs] = [byKey(before), byKey(mine), byKey(latest)]
  const choose = (key: string): Item[] => {
    const [was, here, there] = [old.get(key), own.get(key), theirs.get(key)]
    if (!here) return was || !there ? [] : [there]
    const isTouched = !was || !sameJsonContent(contentOf(here), contentOf(was))
    if (!there) return isTouched ? [here] : []
    return [isTouched ? { ...here, id: there.id } : there]
  }
  const common = (key: string) => old.has(key) && own.has(key)
  const isMoved = !sameJsonContent([...own.keys()].filter(common), [...old.keys()].filter(common))
  const keys = isMoved ? weave(own, theirs) : weave(theirs, own)
  return keys.flatMap(choose)
}

type Keyed = ReadonlyMap<string, unknown>

/** The keys of the first in their order, and what only the other has behind its neighbour there. */
function weave(first: Keyed, other: Keyed): string[] {
  const keys = [...first.keys()]
  let last = -1
  for (const key of other.keys()) {
    const known = keys.indexOf(key)
    if (known < 0) keys.splice(last + 1, 0, key)
    last = known < 0 ? last + 1 : known
  }
  return keys
}
