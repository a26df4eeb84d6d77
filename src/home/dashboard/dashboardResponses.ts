import { omitFields, pickFields } from '../../kit/data/changedFields.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { RawSections } from './records.ts'

/** Sections that depend on the user's preferences. */
const PREFERENCE_SECTIONS = ['preferences', 'calendar'] as const

/**
 * Removes the sections that are outdated because the preferences were saved while the request was
 * pending.
 */
export const omitPreferenceSections = (response: RawSections) =>
  omitFields(response, PREFERENCE_SECTIONS)

/**
 * Adds the sections of a response to the loaded ones. A full response replaces all sections, except
 * those that `omitPreferenceSections` has removed from it.
 */
export function mergeSections(
  loaded: RawSections,
  response: RawSections,
  isFull: boolean,
): RawSections {
  // A full response lacks the preference sections if they were outdated, so keep the loaded ones.
  const keptSections = isFull ? pickFields(loaded, PREFERENCE_SECTIONS) : loaded
  const newEntries = Object.entries(response).map(([name, section]) => {
    const loadedSection = loaded[name as keyof RawSections]
    // Keep the old object if its content is the same, so that only changed sections re-render.
    return [name, sameJsonContent(loadedSection, section) ? loadedSection : section]
  })
  return { ...keptSections, ...Object.fromEntries(newEntries) }
}
