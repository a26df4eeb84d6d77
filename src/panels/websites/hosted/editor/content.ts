import {
  toObjectOrEmpty,
  id,
  idAsIs,
  list,
  optional,
  object,
  text,
  type Read,
} from '../../../../lib/read.ts'

/**
 * Kinds of content on a hosted website. The names are also the keys of the sections that list this
 * content.
 */
export type ContentKind = 'pages' | 'blog' | 'events'

interface KindWords {
  noun: string
  back: string
  /** Name of this kind of content in requests for earlier revisions of a record. */
  revisionKind: string
  /** Tells the image chooser for which kind of content an image is generated. */
  purpose: 'page' | 'post' | 'event'
}

export const KINDS: Readonly<Record<ContentKind, KindWords>> = {
  pages: { noun: 'page', back: 'Back to Pages', revisionKind: 'page', purpose: 'page' },
  blog: { noun: 'article', back: 'Back to Articles', revisionKind: 'blog', purpose: 'post' },
  events: { noun: 'event', back: 'Back to Events', revisionKind: 'event', purpose: 'event' },
}

export const isContentKind = (kind: string): kind is ContentKind => Object.hasOwn(KINDS, kind)

/**
 * Keeps every character of the HTML, unlike `text`, which removes invisible text direction marks.
 * The HTML is sent back to the site, so it has to stay unchanged.
 */
const readHtmlUnchanged = (value: unknown) => (typeof value === 'string' ? value : '')

const readSection = object({
  id: optional(id),
  section_type: text,
  heading: text,
  content_html: readHtmlUnchanged,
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
  content_html: readHtmlUnchanged,
  description_html: readHtmlUnchanged,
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

/** Reads the record of a response, or returns undefined if there is none. */
export const readSavedContent = (data: unknown): SiteContent | undefined => {
  const content = readContent(toObjectOrEmpty(data)['record'])
  return content?.id ? content : undefined
}

export const getHtmlFieldName = (kind: ContentKind) =>
  kind === 'events' ? 'description_html' : 'content_html'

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
