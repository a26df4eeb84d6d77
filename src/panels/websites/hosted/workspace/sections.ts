import type { Action } from '../../../../kit/data/index.ts'
import { usePagedList, useReloadWithRefreshGroup } from '../../../../kit/data/index.ts'
import {
  flag,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  type Read,
  type Reader,
} from '../../../../lib/read.ts'
import type { ContentKind, SiteContent } from '../editor/content.ts'
import type { SiteConnection } from '../createSiteApiClient.ts'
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

export const getSectionLabel = (key: string): string =>
  SECTIONS.find(({ value }) => value === key)?.label ?? key

/** A record that is being edited. It is displayed in place of the sections. */
export type OpenRecord =
  | {
      section: ContentKind
      /** Null for a new record. */
      id: number | null
      approval?: PendingApproval
      /** Called when a new record was saved. */
      onCreated?: ((made: SiteContent) => void) | undefined
    }
  | {
      section: 'seo'
      /** Kind of the record that the settings belong to. */
      kind: string
      id: number
    }

/**
 * Approval of a scheduled publication. Set if the opened record is only published after the user
 * has approved it.
 */
interface PendingApproval {
  occurrenceId: string | number
  onApproved: () => void
}

/** Props of all sections in the workspace of a hosted website. */
export interface SectionProps {
  site: HostedSite
  connection: SiteConnection
  /**
   * Runs actions that change this site. Buttons are disabled while one is running. In lists, the
   * name of an action contains the row's ID, so that the spinner and the error appear in that row.
   */
  action: Action
  /** Shows a toast that confirms a completed action. */
  toast: (text: string | null) => void
  /** Opens another section of the workspace, and the generated draft with this `jobId` in it. */
  openSection: (section: SectionKey, jobId?: string | number) => void
  openJobId: string | number | null
  /** Whether the workspace has this section. If it doesn't, there should be no link to it. */
  hasSection: (section: string) => boolean
  openRecord: (record: OpenRecord) => void
  forms: SectionForms
  /** The message that was marked as spam last, so that this can be undone. */
  lastSpam: SpamMark | null
  setLastSpam: (mark: SpamMark | null) => void
}

export interface SpamMark {
  id: string | number
  /** Revision of the message after it was marked. */
  revision: number | string | null
}

/**
 * Fields that the rows have in every section of the workspace. Some sections have additional
 * fields.
 */
export const ROW_FIELDS = {
  id: optional(idAsIs),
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

/** A row in any section of the workspace, such as a page, an image or a message. */
export type SiteRow = Read<typeof readSiteRow>
const readSiteRow = object(ROW_FIELDS)

export const getSiteRecordTitle = ({
  title,
  label,
  name,
  original_name,
  summary,
  kind,
}: SiteRow): string => title || label || name || original_name || summary || `Draft ${kind}`.trim()

export const SORTS = [
  { value: 'newest', label: 'Most recent' },
  { value: 'oldest', label: 'Oldest first' },
  { value: 'title_asc', label: 'Title: A–Z' },
  { value: 'title_desc', label: 'Title: Z–A' },
]

export interface SectionQuery {
  search?: string
  sort?: string
}

interface SectionResponse {
  items: { id: string | number | null }[]
  total: number | null
  has_more: boolean
}

/**
 * Response fields that all sections with a list have in common. Each section adds its own fields.
 */
export const LIST_FIELDS = { total: optional(number), has_more: flag }

export const readRows = object({ ...LIST_FIELDS, items: list(readSiteRow) })

/** Loads the rows of a section, page by page. */
export function useSiteSectionRows<Answer extends SectionResponse>(
  { site, connection }: Pick<SectionProps, 'site' | 'connection'>,
  section: string,
  read: Reader<Answer | undefined>,
  { search = '', sort = 'newest' }: SectionQuery = {},
) {
  const rows = usePagedList(
    ['hosted-section', site.id, section, sort, search],
    async (page, signal) => {
      const response = await connection.read(section, read, { page, sort, search }, signal)
      const rowsWithIds = response.items.map((row, index) => ({
        ...row,
        id: row.id ?? `row ${index}`,
      }))
      return { ...response, items: rowsWithIds as RowsWithIds<Answer>, hasMore: response.has_more }
    },
    { keepPreviousData: true, reloadOn: ['websites'] },
  )
  useReloadWithRefreshGroup(connection.refreshes, rows)
  return rows
}

type RowsWithIds<Answer extends SectionResponse> = (Answer['items'][number] & {
  id: string | number
})[]
