import type { Action } from '../../../../kit/data/index.ts'
import { usePagedList, useRefreshGroup } from '../../../../kit/data/index.ts'
import {
  flag,
  idAsIs,
  list,
  maybe,
  number,
  record,
  text,
  type Read,
  type Reader,
} from '../../../../lib/read.ts'
import type { ContentKind, SiteContent } from '../editor/content.ts'
import type { SiteConnection } from '../site.ts'
import type { HostedSite } from '../sites/hostedSites.ts'
import type { SectionForms } from './sectionForms.ts'

export const SECTIONS = [
  { value: 'overview', label: 'Overview' },
  { value: 'pages', label: 'Pages' },
  { value: 'blog', label: 'Articles & calendar' },
  { value: 'events', label: 'Events' },
  { value: 'media', label: 'Media' },
  { value: 'forms', label: 'Form submissions' },
  { value: 'navigation', label: 'Navigation' },
  { value: 'seo', label: 'SEO' },
  { value: 'templates', label: 'Design & templates' },
  { value: 'jobs', label: 'Generated content' },
  { value: 'activity', label: 'Activity' },
] as const
export type SectionKey = (typeof SECTIONS)[number]['value']

export const sectionLabel = (key: string): string =>
  SECTIONS.find(({ value }) => value === key)?.label ?? key

/** A record that takes the place of the sections while it is written. */
export type OpenRecord =
  | {
      section: ContentKind
      /** Null for a new one. */ id: number | null
      approval?: PendingApproval
      /** A new one is saved. */
      onMade?: ((made: SiteContent) => void) | undefined
    }
  | { section: 'seo'; /** What kind of record these settings are of. */ kind: string; id: number }

/** Its automation waits for somebody's word before it publishes the record. */
interface PendingApproval {
  occurrenceId: string | number
  onApproved: () => void
}

/** What each section of the workspace gets. */
export interface SectionProps {
  site: HostedSite
  connection: SiteConnection
  /** All that is written on this site: each row has a name in it, and while one writes, the others rest. */
  action: Action
  /** Says what has been done. */
  toast: (text: string | null) => void
  /** A job is a draft that is shown there at once. */
  openSection: (section: SectionKey, job?: string | number) => void
  openJob: string | number | null
  /** Whether the workspace has it: else no way leads there. */
  hasSection: (section: string) => boolean
  openRecord: (record: OpenRecord) => void
  forms: SectionForms
  /** The message that was last marked as spam, for whoever did so by mistake. */
  lastSpam: SpamMark | null
  setLastSpam: (mark: SpamMark | null) => void
}

export interface SpamMark {
  id: string | number
  /** That of the mark itself. */
  revision: number | string | null
}

/** What the rows of all sections have; some have more. */
export const ROW = {
  id: maybe(idAsIs),
  title: text,
  label: text,
  name: text,
  original_name: text,
  summary: text,
  kind: text,
  status: text,
  state: text,
  created_at: text,
  updated_at: text,
  published_at: text,
  starts_at: text,
  ends_at: text,
  error_message: text,
}

/** A row of any section. */
export type SiteRow = Read<typeof readSiteRow>
const readSiteRow = record(ROW)

export const rowTitle = ({ title, label, name, original_name, summary, kind }: SiteRow): string =>
  title || label || name || original_name || summary || `Draft ${kind}`.trim()

export const SORTS = [
  { value: 'newest', label: 'Most recent' },
  { value: 'oldest', label: 'Oldest first' },
  { value: 'title_asc', label: 'Title: A–Z' },
  { value: 'title_desc', label: 'Title: Z–A' },
]

/** How a section is looked through. */
export interface SectionQuery {
  search?: string
  sort?: string
}

interface SectionAnswer {
  items: { id: string | number | null }[]
  total: number | null
  has_more: boolean
}

/** What every section with rows answers; the reader of its own adds the rest. */
export const LIST_FIELDS = { total: maybe(number), has_more: flag }

export const readRows = record({ ...LIST_FIELDS, items: list(readSiteRow) })

/** The rows of a section, page by page. */
export function useSection<Answer extends SectionAnswer>(
  { site, connection }: Pick<SectionProps, 'site' | 'connection'>,
  section: string,
  read: Reader<Answer | undefined>,
  { search = '', sort = 'newest' }: SectionQuery = {},
) {
  const rows = usePagedList(
    ['hosted-section', site.id, section, sort, search],
    async (page, signal) => {
      const answer = await connection.read(section, read, { page, sort, search }, signal)
      const named = answer.items.map((row, index) => ({ ...row, id: row.id ?? `row ${index}` }))
      return { ...answer, items: named as Named<Answer>, hasMore: answer.has_more }
    },
    { keepOld: true, reloadOn: ['websites'] },
  )
  useRefreshGroup(connection.refreshes, rows)
  return rows
}

type Named<Answer extends SectionAnswer> = (Answer['items'][number] & { id: string | number })[]
