import type { DesignRevisionEntry } from '../../document/records.ts'
import { formatMoment } from '../../../lib/time.ts'

interface VersionEntry extends Partial<DesignRevisionEntry> {
  revision: number
}

/** All versions, the newest first. The current one is there before the list has come. */
export function versionListEntries(
  current: number,
  entries: readonly DesignRevisionEntry[] = [],
): VersionEntry[] {
  const known = new Map<number, VersionEntry>([[current, { revision: current }]])
  for (const entry of entries) known.set(entry.revision, entry)
  return [...known.values()].toSorted((one, other) => other.revision - one.revision)
}

/** What can't be read as a time is shown as it is. */
export const formatVersionDate = (time: string | undefined): string =>
  time ? formatMoment(time) || time : ''
