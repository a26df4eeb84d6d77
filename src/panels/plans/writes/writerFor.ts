import type { Plan, PlanItem } from '../records.ts'
import { canonicalWriter } from './canonical.ts'
import type { EntryWriter } from './entryWriter.ts'
import { legacyWriter } from './legacy.ts'

/** An entry of a tree that has no node of its own is written like one of a flat list. */
export const writerFor = ({ structure_mode }: Plan, item: PlanItem | null): EntryWriter =>
  structure_mode === 'canonical_v2' && (item === null || item.node_uuid)
    ? canonicalWriter
    : legacyWriter
