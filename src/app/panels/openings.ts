import type { TargetOf } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'

/** A panel and what it is to be opened on, checked against each other. */
export type Opening = {
  [Id in PanelId]: { panel: Id; on?: Partial<TargetOf<Id>> }
}[PanelId]

/** The id of an email review, when the value has the form of one. */
export const readRunId = (value: unknown): string | null =>
  typeof value === 'string' && /^[\da-f-]{36}$/i.test(value) ? value : null
