import {
  toObjectOrEmpty,
  id,
  idAsIs,
  list,
  optional,
  object,
  text,
  type Fields,
  type Read,
} from '../../../../lib/read.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'

/**
 * Kinds of content on a hosted website. The names are also the keys of the sections that list this
 * content.
 */
export type ContentKind = 'pages' | 'blog' | 'events'

interface KindWords {
  noun: string
  back: string
  /** Name of this kind of content in requests for earlier copies of a record. */
  copies: string
  /** Tells the image chooser for which kind of content an image is generated. */
  purpose: 'page' | 'post' | 'event'
}

export const KINDS: Readonly<Record<ContentKind, KindWords>> = {
  pages: { noun: 'page', back: 'Back to Pages', copies: 'page', purpose: 'page' },
  blog: { noun: 'article', back: 'Back to Articles', copies: 'blog', purpose: 'post' },
  events: { noun: 'event', back: 'Back to Events', copies: 'event', purpose: 'event' },
}

export const isContentKind = (kind: string): kind is ContentKind => Object.hasOwn(KINDS, kind)

/**
 * Keeps every character of the HTML, unlike `text`, which removes invisible text direction marks.
 * The HTML is sent back to the site, so it has to stay unchanged.
 */
const readHtmlWithoutTrimming = (value: unknown) => (typeof value === 'string' ? value : '')

const readSection = object({
  id: optional(id),
  section_type: text,
  heading: text,
  content_html: readHtmlWithoutTrimming,
  settings: toObjectOrEmpty,
  /** Whether the section is visible. The site expects 1 or 0. */
  is_visible: (value: unknown) => (Number(value ?? 1) === 0 ? 0 : 1),
})

/** A section of a page. New ones have no ID yet, so `key` identifies them. */
export type PageSection = Read<typeof readSection> & { key: string }

const readSections = (value: unknown): PageSection[] =>
  list(readSection)(value).map((section, index) => ({
    ...section,
    key: `${section.id ?? `at ${index}`}`,
  }))

/** A complete page, article or event. */
export type SiteContent = Read<typeof readContent>
export const readContent = object({
  id: optional(id),
  title: text,
  /** Status of the content: "draft", "published" or, for events, "cancelled". */
  status: (value: unknown) => text(value) || 'draft',
  slug: optional(text),
  content_html: readHtmlWithoutTrimming,
  description_html: readHtmlWithoutTrimming,
  sections: readSections,
  details: toObjectOrEmpty,
  /** Times are in the site's time zone: "2026-03-04 09:30:00" */
  published_at: optional(text),
  starts_at: optional(text),
  ends_at: optional(text),
  venue: optional(text),
  seo_title: optional(text),
  meta_description: optional(text),
  excerpt: optional(text),
  /**
   * Identifies the loaded version. It is sent with a save, which is rejected if someone else has
   * changed the content since.
   */
  content_hash: optional(idAsIs),
})

/**
 * A page, article or event with the user's unsaved changes.
 */
export interface ContentDraft extends SiteContent {
  /** Only the details that the user has changed, so that changes by others to the rest are kept. */
  changed_details: Fields
  /** The sections as they are saved on the site. */
  saved_sections: PageSection[]
  /** The saved sections that the user's changes are based on. Null if nothing was changed. */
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

export const NEW_CONTENT = buildContentDraft(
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
 * Builds the request that saves a page, article or event. Sections are only included if they were
 * changed, because they replace all saved ones.
 */
export function getContentRequestBody(draft: ContentDraft, changed: Partial<ContentDraft>): Fields {
  const entries = Object.entries(draft).filter(
    // Leave out fields that are null, because the record doesn't have them.
    ([name, value]) => !EXCLUDED_FIELDS.includes(name) && value !== null,
  )
  return {
    ...Object.fromEntries(entries),
    details: getCurrentDetails(draft),
    ...(changed.sections && {
      sections: draft.sections.map(({ key: _key, id: sectionId, ...section }) => ({
        ...(sectionId !== null && { id: sectionId }),
        ...section,
      })),
      sections_mode: 'replace',
    }),
    ...(draft.id !== null && { expected_hash: draft.content_hash }),
  }
}

export const getHtmlFieldName = (kind: ContentKind) =>
  kind === 'events' ? 'description_html' : 'content_html'

/**
 * Converts "2026-03-04 09:30:00" to the value of a date and time field. `toServiceDateTime`
 * converts it back.
 */
export const toDateTimeFieldValue = (time: string | null): string =>
  (time ?? '').replace(' ', 'T').slice(0, 16)
export const toServiceDateTime = (time: string): string => time && `${time.replace('T', ' ')}:00`

const SECTION_TYPES_WITH_IMAGES = ['hero', 'text_image', 'text', 'html', 'gallery']

export const canHaveImages = ({ section_type }: PageSection): boolean =>
  SECTION_TYPES_WITH_IMAGES.includes(section_type)

export const getSectionName = ({ heading, section_type }: PageSection): string =>
  heading || section_type.replaceAll('_', ' ')

/** Converts the name of a field to a label: "image_alt" becomes "Image alt". */
export const labelFromKey = (key: string): string => {
  const words = key.replaceAll('_', ' ')
  return words.charAt(0).toUpperCase() + words.slice(1)
}
