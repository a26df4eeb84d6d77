import { refuse } from './refusal.ts'

/** Returns the revision of a record: the number of times that it has been saved. */
export const getRevision = (record: object | null) =>
  Number((record as { revision?: number } | null)?.revision ?? 0)

/** Rejects a change that is based on an outdated revision of a record. */
export function throwIfRevisionIsStale(
  record: object,
  expectedRevision: unknown,
  itemName = 'record',
): void {
  if (expectedRevision === getRevision(record)) return
  const message = 'Someone else has changed this since you opened it.'
  throw refuse(409, { error: message, message, [itemName]: record })
}
