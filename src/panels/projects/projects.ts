import type { Page } from '../../kit/data/index.ts'
import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import {
  dictionary,
  dateWithoutTime,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../lib/read.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { countDaysAgo, formatDate, parseTimeFromService } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

const listedFields = {
  id,
  project_name: text,
  status: text,
  company_name: text,
  type: text,
  tech_type: text,
  member_count: number,
  due_date: dateWithoutTime,
}

/** A project in a list. */
const readListedProject = object(listedFields)

export type ListedProject = Read<typeof readListedProject>

/** Links to the project's tasks, code and documents, as users have typed them. */
export interface ProjectAddresses {
  jira_link?: string | null
  git_repo?: string | null
  google_doc?: string | null
}

export const readProject = object({
  ...listedFields,
  jira_link: text,
  git_repo: text,
  google_doc: text,
  company_id: optional(id),
  start_date: dateWithoutTime,
  description: text,
  budget: text,
  /** Internal notes about the project, which clients can't see. */
  notes: text,
})

const readMember = object({ id, name: text, preferred_name: text, email: text, role: text })

export type ProjectMember = Read<typeof readMember>

const readThread = object({
  id,
  title: text,
  updated_at: text,
  owner_name: text,
  is_owner: optional(flag),
})

export type ProjectThread = Read<typeof readThread>

const readDetail = object({
  project: readProject,
  members: list(readMember),
  /** The 20 latest conversations about the project. */
  threads: list(readThread),
  can_edit: flag,
  /** Role of the current user in the account. */
  role: text,
})

export type ProjectDetail = Read<typeof readDetail>

/** Which projects a list shows: all of the account, or only those on which the user works. */
export type ProjectMode = 'all' | 'mine'

export const PROJECT_STATUSES = [
  { value: 'active', label: 'Active', tone: 'success' },
  { value: 'on_hold', label: 'On Hold', tone: 'warning' },
  { value: 'completed', label: 'Completed', tone: 'info' },
  { value: 'archived', label: 'Archived', tone: 'neutral' },
] as const satisfies readonly { value: string; label: string; tone: Tone }[]

export interface ProjectFilters {
  mode: ProjectMode
  search: string
  status: string
}

export interface ProjectPage extends Page {
  items: ListedProject[]
  total: number
  /** Number of projects in each status. */
  stats: Record<string, number>
}

export const projectsRequest = createHttpClient({
  base: '/api/projects',
  errorMessageSources: ['firstFieldError', 'error', 'message'],
  fallbackMessage: 'Failed to load projects',
})

const PER_PAGE = 25

export async function loadProjects(
  { mode, search, status }: ProjectFilters,
  page: number,
  signal?: AbortSignal,
): Promise<ProjectPage> {
  const { data: items, meta } = await projectsRequest('/list', {
    query: { page, per_page: PER_PAGE, mode, search: search || null, status: status || null },
    signal,
    read: readList,
  })
  return { items, hasMore: meta.has_more, total: meta.total, stats: meta.stats }
}

const readList = object({
  data: list(readListedProject),
  meta: object({ has_more: flag, total: number, stats: dictionary(number) }),
})

export const loadProject = (projectId: number, signal?: AbortSignal): Promise<ProjectDetail> =>
  projectsRequest(path`/${projectId}/full`, {
    signal,
    read: readDetail,
    fallbackMessage: 'Failed to load project',
  })

export const archiveProject = (id: number) =>
  projectsRequest(path`/${id}/archive`, {
    method: 'POST',
    ...getDefaultErrorMessageOptions('Archive failed'),
  })

export const hasProjectLinks = ({ jira_link, git_repo, google_doc }: ProjectAddresses) =>
  Boolean(jira_link || git_repo || google_doc)

/**
 * Returns the label and color of a project's status. If the status is empty, the project counts as
 * active.
 */
export function getProjectStatusBadge(status: string) {
  const knownStatus = PROJECT_STATUSES.find(({ value }) => value === status)
  return (
    knownStatus ?? { label: status ? titleCaseKey(status) : 'Active', tone: 'neutral' as const }
  )
}

/** Returns whether the due date of an active project has passed. */
export function isProjectOverdue(
  { due_date, status }: Pick<ListedProject, 'due_date' | 'status'>,
  now = new Date(),
): boolean {
  const due = parseTimeFromService(due_date)
  return status === 'active' && due !== null && countDaysAgo(due, now) > 0
}

/** Returns the formatted due date, for display next to a conversation. */
export const formatProjectDueDate = ({ due_date }: { due_date?: string | null }) =>
  formatDate(dateWithoutTime(due_date))
