import type { DesignRevisionEntry } from '../../document/records.ts'
import { formatMoment } from '../../../lib/time.ts'

interface VersionEntry extends Partial<DesignRevisionEntry> {
  revision: number
}

/** All versions, newest first. The current one is included even before the list has loaded. */
export function versionListEntries(
  current: number,
  entries: readonly DesignRevisionEntry[] = [],
): VersionEntry[] {
  const entriesByRevision = new Map<number, VersionEntry>([[current, { revision: current }]])
  for (const entry of entries) entriesByRevision.set(entry.revision, entry)
  return [...entriesByRevision.values()].toSorted((one, other) => other.revision - one.revision)
}

/** Times that can't be parsed are displayed as they are. */
export const formatVersionDate = (time: string | undefined): string =>
  time ? formatMoment(time) || time : ''
