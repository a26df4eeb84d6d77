import {
  fieldsOf,
  id,
  idAsIs,
  list,
  maybe,
  record,
  text,
  type Fields,
  type Read,
} from '../../../../lib/read.ts'
import { mergeItems } from '../../../../kit/data/index.ts'
import { sameJsonContent } from '../../../../lib/sameJsonContent.ts'

/** What visitors read on a site, as the workspace names its sections. */
export type ContentKind = 'pages' | 'blog' | 'events'

interface KindWords {
  noun: string
  back: string
  /** What its saved copies are called. */
  copies: string
  /** What an image for it has to fit. */
  purpose: 'page' | 'post' | 'event'
}

export const KINDS: Readonly<Record<ContentKind, KindWords>> = {
  pages: { noun: 'page', back: 'Back to Pages', copies: 'page', purpose: 'page' },
  blog: { noun: 'article', back: 'Back to Articles', copies: 'blog', purpose: 'post' },
  events: { noun: 'event', back: 'Back to Events', copies: 'event', purpose: 'event' },
}

export const isContentKind = (kind: string): kind is ContentKind => Object.hasOwn(KINDS, kind)

/** Goes back to the site to the letter. */
const markup = (value: unknown) => (typeof value === 'string' ? value : '')

const readSection = record({
  id: maybe(id),
  section_type: text,
  heading: text,
  content_html: markup,
  settings: fieldsOf,
  /** The site writes 1 and 0. */
  is_visible: (value: unknown) => (Number(value ?? 1) === 0 ? 0 : 1),
})

/** A part of a page. New ones have no id yet, so `key` tells them apart. */
export type PageSection = Read<typeof readSection> & { key: string }

const readSections = (value: unknown): PageSection[] =>
  list(readSection)(value).map((section, index) => ({
    ...section,
    key: `${section.id ?? `at ${index}`}`,
  }))

/** A page, an article or an event, in whole. */
export type SiteContent = Read<typeof readContent>
export const readContent = record({
  id: maybe(id),
  title: text,
  /** "draft", "published" or, for events, "cancelled" */
  status: (value: unknown) => text(value) || 'draft',
  slug: maybe(text),
  content_html: markup,
  description_html: markup,
  sections: readSections,
  details: fieldsOf,
  /** Days and times are the site's own: "2026-03-04 09:30:00" */
  published_at: maybe(text),
  starts_at: maybe(text),
  ends_at: maybe(text),
  venue: maybe(text),
  seo_title: maybe(text),
  meta_description: maybe(text),
  excerpt: maybe(text),
  /** Names the version that is written over. */
  content_hash: maybe(idAsIs),
})

/** What is typed: `options` are the changed details alone, which are laid over newer ones one by one. */
export interface ContentDraft extends SiteContent {
  options: Fields
  /** The sections as they are saved. */
  saved_sections: PageSection[]
  /** Those that the typed ones were made from. */
  begun_sections: PageSection[] | null
}

export const draftOf = (content: SiteContent): ContentDraft => ({
  ...content,
  options: {},
  saved_sections: content.sections,
  begun_sections: null,
})

/**
 * How a draft stands on the site that has taken it, where the site tells only that: sections that
 * somebody else changes after it are news. Nothing while the ids of new sections are unknown.
 */
export const savedAs = (draft: ContentDraft): SiteContent | undefined =>
  draft.sections.every(({ id: known }) => known !== null)
    ? { ...draft, details: detailsOf(draft), content_hash: null }
    : undefined

/**
 * Sections are saved as one. What has to change in a draft so that those which somebody else has saved
 * since stay, with what is typed in others; nothing where all is well.
 */
export function rebaseSections(draft: ContentDraft): Partial<ContentDraft> | null {
  const { sections: typed, saved_sections: saved, begun_sections: begun } = draft
  const base = sameJsonContent(typed, saved) ? null : saved
  if (sameJsonContent(begun, base)) return null
  const isBehind = begun !== null && base !== null
  return {
    begun_sections: base,
    ...(isBehind && {
      sections: mergeItems(begun, matchSections(typed, begun, saved), saved, {
        keyOf: ({ id: known, key }) => (known === null ? key : String(known)),
      }),
    }),
  }
}

/** After a lost answer a new section is there already: it is the one that reads the same. */
function matchSections(
  typed: readonly PageSection[],
  begun: readonly PageSection[],
  saved: readonly PageSection[],
): PageSection[] {
  const unheard = saved.filter(
    (section) => ![...begun, ...typed].some((known) => known.id === section.id),
  )
  return typed.map((section) => {
    const index = unheard.findIndex((other) =>
      sameJsonContent({ ...other, id: null, key: section.key }, section),
    )
    return unheard.splice(index, index < 0 ? 0 : 1)[0] ?? section
  })
}

export const NEW_CONTENT = draftOf(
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

export const detailsOf = ({ details, options }: ContentDraft): Fields => ({
  ...details,
  ...options,
})

/** A detail that is as it was before isn't changed any more. */
export function changeDetail(
  { details, options }: ContentDraft,
  name: string,
  value: unknown,
): Fields {
  const { [name]: _before, ...others } = options
  const isSaved = sameJsonContent(details[name] ?? '', value)
  return isSaved ? others : { ...others, [name]: value }
}

const NOT_SENT = [
  'content_hash',
  'created_at',
  'updated_at',
  'sections',
  'saved_sections',
  'begun_sections',
  'sections_mode',
  'options',
]

/** What is sent of a draft: its sections only where they were changed, since they replace all. */
export function bodyOf(draft: ContentDraft, changed: Partial<ContentDraft>): Fields {
  const entries = Object.entries(draft).filter(
    // Null is what the record never had.
    ([name, value]) => !NOT_SENT.includes(name) && value !== null,
  )
  return {
    ...Object.fromEntries(entries),
    details: detailsOf(draft),
    ...(changed.sections && {
      sections: draft.sections.map(({ key: _key, id: known, ...section }) => ({
        ...(known !== null && { id: known }),
        ...section,
      })),
      sections_mode: 'replace',
    }),
    ...(draft.id !== null && { expected_hash: draft.content_hash }),
  }
}

export const bodyField = (kind: ContentKind) =>
  kind === 'events' ? 'description_html' : 'content_html'

/** "2026-03-04 09:30:00" in a field for day and time, and back. */
export const toField = (time: string | null): string => (time ?? '').replace(' ', 'T').slice(0, 16)
export const fromField = (time: string): string => time && `${time.replace('T', ' ')}:00`

const WITH_IMAGES = ['hero', 'text_image', 'text', 'html', 'gallery']

export const takesImages = ({ section_type }: PageSection): boolean =>
  WITH_IMAGES.includes(section_type)

export const sectionName = ({ heading, section_type }: PageSection): string =>
  heading || section_type.replaceAll('_', ' ')

/** "image_alt" is "Image alt". */
export const labelFromKey = (key: string): string => {
  const words = key.replaceAll('_', ' ')
  return words.charAt(0).toUpperCase() + words.slice(1)
}
