import type { Plan, PlanItem } from '../records.ts'
import { canonicalWriter } from './canonical.ts'
import type { EntryWriter } from './entryWriter.ts'
import { legacyWriter } from './legacy.ts'

/**
 * Returns whether saving an entry overwrites all of its fields. This applies to flat lists, which
 * also have no version that would reveal changes by others.
 */
export const isSavedAsWhole = (plan: Plan, item: PlanItem) => getWriter(plan, item) === legacyWriter

/**
 * Returns the writer for an entry. In a plan with a tree, entries without a node are saved like
 * those of a flat list.
 */
export const getWriter = ({ structure_mode }: Plan, item: PlanItem | null): EntryWriter =>
  structure_mode === 'canonical_v2' && (item === null || item.node_uuid)
    ? canonicalWriter
    : legacyWriter
