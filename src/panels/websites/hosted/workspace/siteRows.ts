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
import type { SiteConnection } from '../createSiteConnection.ts'
import type { HostedSite } from '../sites/hostedSites.ts'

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

interface SectionResponse {
  items: { id: string | number | null }[]
  total: number | null
  has_more: boolean
}

/** Data fields that all sections with a list have in common. Each section adds its own fields. */
export const LIST_FIELDS = { total: optional(number), has_more: flag }

export const readRows = object({ ...LIST_FIELDS, items: list(readSiteRow) })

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

/** Loads the rows of a section, page by page. */
export function useSiteSectionRows<Data extends SectionResponse>(
  { site, connection }: { site: HostedSite; connection: SiteConnection },
  section: string,
  read: Reader<Data | undefined>,
  { search = '', sort = 'newest' }: SectionQuery = {},
) {
  const pagedList = usePagedList(
    ['hosted-section', site.id, section, sort, search],
    async (page, signal) => {
      const response = await connection.read(section, read, { page, sort, search }, signal)
      // Rows without an ID get their index, because lists need a key for each row.
      const rows = response.items.map((row, index) => ({ ...row, id: row.id ?? `row ${index}` }))
      return { ...response, items: rows as RowsWithIds<Data>, hasMore: response.has_more }
    },
    { keepPreviousData: true, reloadOn: ['websites'] },
  )
  useReloadWithRefreshGroup(connection.refreshes, pagedList)
  return pagedList
}

type RowsWithIds<Data extends SectionResponse> = (Data['items'][number] & {
  id: string | number
})[]
