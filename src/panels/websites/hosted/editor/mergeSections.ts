import { mergeListEdits } from '../../../../kit/data/index.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import type { PageSection } from './content.ts'
import type { ContentDraft } from './contentDraft.ts'

/**
 * Merges sections that others have saved into the user's unsaved ones, because all sections are
 * saved together. Returns the fields of the draft that have to be updated, or null if there are
 * none. For example, the user edits B while someone else adds C:
 *
 *     base_sections   A, B
 *     sections        A, edited B
 *     saved_sections  A, B, C
 *     result          A, edited B, C
 */
export function mergeSavedSectionsIntoDraft(draft: ContentDraft): Partial<ContentDraft> | null {
  const { sections, saved_sections: savedSections, base_sections: baseSections } = draft
  const hasEdits = !sameJsonContent(sections, savedSections)
  if (!hasEdits) return baseSections === null ? null : { base_sections: null }

  const isFirstEdit = baseSections === null
  if (isFirstEdit) return { base_sections: savedSections }

  const haveOthersSaved = !sameJsonContent(baseSections, savedSections)
  if (!haveOthersSaved) return null
  const mergedSections = mergeListEdits(
    baseSections,
    replaceNewSectionsWithSaved(sections, baseSections, savedSections),
    savedSections,
    { getKey: ({ id, key }) => (id === null ? key : String(id)) },
  )
  return { base_sections: savedSections, sections: mergedSections }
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
