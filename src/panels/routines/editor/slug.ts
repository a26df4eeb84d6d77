import { normalizeForSearch, hasNonLatinLetters } from '../../../lib/text.ts'

const MAX_SLUG_LENGTH = 80

/**
 * Returns a slug for the name: "Morning Stock Watch!" becomes "morning-stock-watch", and "Отчёт"
 * something like "routine-512907".
 */
export function slugifyRoutineName(name: string): string {
  if (name.trim() === '') return ''
  const slug = normalizeForSearch(name)
    .trim()
    .replaceAll(/[^a-z0-9\s_-]/g, '')
    .replaceAll(/\s+/g, '-')
    .replaceAll(/-+/g, '-')
    .replaceAll(/^-|-$/g, '')
  const isSlugMeaningful = slug !== '' && !hasNonLatinLetters(name)
  if (isSlugMeaningful) return slug.slice(0, MAX_SLUG_LENGTH)
  // The slug lacks some characters of the name, so add a number to keep it different from others.
  const suffix = `-${hashText(name.trim())}`
  return (slug || 'routine').slice(0, MAX_SLUG_LENGTH - suffix.length) + suffix
}

/** Returns a number below 1,000,000 that depends on the text. */
const hashText = (text: string): number =>
  new TextEncoder().encode(text).reduce((sum, byte) => (sum * 31 + byte) % 999_983, 0)
