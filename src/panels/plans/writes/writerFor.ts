import type { Plan, PlanItem } from '../records.ts'
import { canonicalWriter } from './canonical.ts'
import type { EntryWriter } from './entryWriter.ts'
import { legacyWriter } from './legacy.ts'

/** Entries of a flat list are written as a whole, and nothing tells that they have changed meanwhile. */
export const isSentWhole = (plan: Plan, item: PlanItem) => writerFor(plan, item) === legacyWriter

/** An entry of a tree that has no node of its own is written like one of a flat list. */
export const writerFor = ({ structure_mode }: Plan, item: PlanItem | null): EntryWriter =>
  structure_mode === 'canonical_v2' && (item === null || item.node_uuid)
    ? canonicalWriter
    : legacyWriter
