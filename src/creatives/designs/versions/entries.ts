import type { DesignRevisionEntry } from '../../document/records.ts'
import { formatDateTime } from '../../../lib/time.ts'

interface VersionEntry extends Partial<DesignRevisionEntry> {
  revision: number
}

/**
 * Returns the entries for the list of a design's versions, newest first. Includes the current
 * version even if the list hasn't loaded yet.
 */
export function versionListEntries(
  current: number,
  entries: readonly DesignRevisionEntry[] = [],
): VersionEntry[] {
  const entriesByRevision = new Map<number, VersionEntry>([[current, { revision: current }]])
  for (const entry of entries) entriesByRevision.set(entry.revision, entry)
  return [...entriesByRevision.values()].toSorted((one, other) => other.revision - one.revision)
}

/**
 * Formats the time when a version of a design was saved. Returns times that can't be parsed as they
 * are.
 */
export const formatVersionDate = (time: string | undefined): string =>
  time ? formatDateTime(time) || time : ''
