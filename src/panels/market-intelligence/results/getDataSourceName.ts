/*
 * Turns a source key into a display name, title-casing keys without an entry.
 */
import { titleCaseKey } from '../../../lib/text.ts'

const SOURCES: Record<string, string> = {
  google_places: 'Google',
  tel_link: 'Website',
  mailto: 'Website',
}

export const getDataSourceName = (source: string): string => SOURCES[source] ?? titleCaseKey(source)
