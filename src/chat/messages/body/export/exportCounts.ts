/*
 * Condenses the numbers of a run into short lines of text. Counts are read through
 * `toNumberOrZero`, so a missing number becomes 0 instead of breaking the line. The wording
 * depends on whether the run is complete, because earlier numbers can still change.
 */
import { isObjectWithFields, type Fields } from '../../../../lib/read.ts'
import { formatCountWithNoun } from '../../../../lib/text.ts'
import type { Coverage } from './exportRun.ts'

/**
 * Returns a one-line text with the number of results. Empty until the run has read its first items.
 */
export function formatExportCounts(run: Fields, isComplete: boolean): string {
  // A complete run that scanned nothing still gets a text, such as "0 matching emails included".
  if (toNumberOrZero(run['scanned']) === 0 && !isComplete) return ''
  const text = isObjectWithFields(run['counts'])
    ? formatDetailedCounts(run['counts'], isComplete)
    : formatMatchCount(run, isComplete)
  // Appended to both kinds of text, but only above 0.
  const reviewCount = toNumberOrZero(run['needs_review'])
  return reviewCount > 0 ? `${text} · ${reviewCount} need review` : text
}

function formatDetailedCounts(counts: Fields, isComplete: boolean): string {
  const formatCount = (field: string, label: string) => `${toNumberOrZero(counts[field])} ${label}`
  // Rows, skipped items and duplicates are mentioned only in the final text. The label "flagged"
  // belongs to the field `failed`.
  const parts = isComplete
    ? [
        formatCount('matched', 'matched'),
        formatCount('read', 'read'),
        formatCount('rows', 'rows'),
        formatCount('failed', 'flagged'),
        formatCount('skipped', 'skipped'),
        formatCount('duplicates', 'possible duplicates (kept)'),
      ]
    : [
        formatCount('matched', 'matches found'),
        formatCount('read', 'read so far'),
        formatCount('failed', 'flagged'),
      ]
  return parts.join(' · ')
}

/** Returns the text for runs without detailed counts. */
function formatMatchCount(run: Fields, isComplete: boolean): string {
  const matchCount = toNumberOrZero(run['matched'])
  return isComplete
    ? `${matchCount} matching emails included`
    : `${toNumberOrZero(run['scanned'])} items checked; ${matchCount} matches saved so far`
}

/** Returns a one-line text that says how much was searched. */
export function formatMailboxSearchSummary(run: Fields, coverage: Coverage[]): string {
  // Adds up the folders of all entries, so 3 and 2 give 5. A folder listed in two entries counts
  // twice.
  const folders = coverage.reduce((sum, { searched }) => sum + searched.length, 0)
  return `${toNumberOrZero(run['scanned'])} messages checked · ${formatCountWithNoun(folders, 'folder')} searched`
}

/**
 * `Number` gives NaN for undefined or a text like "abc", and `||` turns that into 0.
 */
const toNumberOrZero = (value: unknown): number => Number(value) || 0
