import { mergeListEdits } from '../../../../kit/data/index.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { ContentDraft, PageSection } from './content.ts'

/**
 * Merges sections that others have saved into the user's unsaved ones, because all sections are
 * saved together. Returns the fields of the draft that have to be updated, or null if there are
 * none.
 */
export function mergeSavedSectionsIntoDraft(draft: ContentDraft): Partial<ContentDraft> | null {
  const {
    sections: currentSections,
    saved_sections: savedSections,
    base_sections: baseSections,
  } = draft
  // `base_sections` are the saved sections that the user's edits are based on. Null without edits.
  const newBase = sameJsonContent(currentSections, savedSections) ? null : savedSections
  if (sameJsonContent(baseSections, newBase)) return null
  const needsMerge = baseSections !== null && newBase !== null
  if (!needsMerge) return { base_sections: newBase }
  const mergedSections = mergeListEdits(
    baseSections,
    replaceNewSectionsWithSaved(currentSections, baseSections, savedSections),
    savedSections,
    { getKey: ({ id: sectionId, key }) => (sectionId === null ? key : String(sectionId)) },
  )
  return { base_sections: newBase, sections: mergedSections }
}

/**
 * Replaces new sections that don't have an ID yet with their saved versions, which have one. This
 * is needed if the response to a save was lost. The sections are matched by their content.
 */
function replaceNewSectionsWithSaved(
  currentSections: readonly PageSection[],
  baseSections: readonly PageSection[],
  savedSections: readonly PageSection[],
): PageSection[] {
  const unknownSections = savedSections.filter(
    (section) => ![...baseSections, ...currentSections].some((other) => other.id === section.id),
  )
  return currentSections.map((section) => {
    const savedVersion = unknownSections.find((other) =>
      sameJsonContent({ ...other, id: null, key: section.key }, section),
    )
    if (!savedVersion) return section
    // Use each saved section only once, because several new ones can have the same content.
    unknownSections.splice(unknownSections.indexOf(savedVersion), 1)
    return savedVersion
  })
}
