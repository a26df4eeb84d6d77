import type { Fields } from '../../../../lib/read.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'
import { readContent, type PageSection, type SiteContent } from './content.ts'

/**
 * A page, article or event with the user's unsaved changes. For example, the user edits the section B
 * while someone else adds C:
 *
 *     base_sections   A, B
 *     sections        A, edited B
 *     saved_sections  A, B, C
 *
 * `mergeSavedSectionsIntoDraft` then adds C to the first two.
 */
export interface ContentDraft extends SiteContent {
  /** Only the details that the user has changed, so that changes by others to the rest are kept. */
  changed_details: Fields
  /** The sections as they are saved on the site now. */
  saved_sections: PageSection[]
  /**
   * The saved sections on which the user's changes are based. Null if the user hasn't changed any.
   */
  base_sections: PageSection[] | null
}

export const buildContentDraft = (content: SiteContent): ContentDraft => ({
  ...content,
  changed_details: {},
  saved_sections: content.sections,
  base_sections: null,
})

/**
 * Builds the saved content from the draft, for sites that don't return it after a save. Returns
 * undefined if the draft has new sections, because their IDs are unknown.
 */
export const buildSavedContentFromDraft = (draft: ContentDraft): SiteContent | undefined =>
  draft.sections.every(({ id: sectionId }) => sectionId !== null)
    ? { ...draft, details: getCurrentDetails(draft), content_hash: null }
    : undefined

export const NEW_CONTENT_DRAFT = buildContentDraft(
  readContent({
    title: '',
    slug: '',
    status: 'draft',
    content_html: '',
    description_html: '',
    sections: [],
    details: {},
  }) as SiteContent,
)

export const getCurrentDetails = ({ details, changed_details }: ContentDraft): Fields => ({
  ...details,
  ...changed_details,
})

/** Changes one detail of a draft, and returns all details that differ from the saved record. */
export function getChangedDetailsAfterEdit(
  { details, changed_details }: ContentDraft,
  name: string,
  value: unknown,
): Fields {
  const { [name]: _before, ...otherChanges } = changed_details
  const isSaved = sameJsonContent(details[name] ?? '', value)
  return isSaved ? otherChanges : { ...otherChanges, [name]: value }
}

/** Fields of a draft that aren't sent, or that `getContentRequestBody` adds in another form. */
const EXCLUDED_FIELDS = [
  'content_hash',
  'created_at',
  'updated_at',
  'sections',
  'saved_sections',
  'base_sections',
  'sections_mode',
  'changed_details',
]

/**
 * Builds the request that saves a page, article or event. Only include the sections if they were
 * changed, because they replace all saved ones.
 */
export function getContentRequestBody(
  draft: ContentDraft,
  { includesSections }: { includesSections: boolean },
): Fields {
  const entries = Object.entries(draft).filter(
    // Leave out fields that are null, because the record doesn't have them.
    ([name, value]) => !EXCLUDED_FIELDS.includes(name) && value !== null,
  )
  return {
    ...Object.fromEntries(entries),
    details: getCurrentDetails(draft),
    ...(includesSections && {
      sections: draft.sections.map(({ key: _key, id: sectionId, ...section }) => ({
        ...(sectionId !== null && { id: sectionId }),
        ...section,
      })),
      sections_mode: 'replace',
    }),
    ...(draft.id !== null && { expected_hash: draft.content_hash }),
  }
}
