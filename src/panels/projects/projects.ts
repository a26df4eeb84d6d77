import type { Page } from '../../kit/data/index.ts'
import type { Tone } from '../../kit/ui/index.ts'
import { createClient, saying } from '../../lib/http.ts'
import { titleCaseKey } from '../../lib/text.ts'
import { daysAgo, formatDate, parseServiceTime } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

/** A project as lists and conversations have it. */
export interface ListedProject {
  id: number
  project_name: string
  status?: string | null
  company_name?: string | null
  type?: string | null
  tech_type?: string | null
  member_count?: number
  /** "2026-12-22" */
  due_date?: string | null
}

/** Where its tasks, code and documents lie: whatever people typed. */
export interface ProjectAddresses {
  jira_link?: string | null
  git_repo?: string | null
  google_doc?: string | null
}

export interface Project extends ListedProject, ProjectAddresses {
  company_id?: number | null
  start_date?: string | null
  description?: string | null
  budget?: number | string | null
  /** For the team alone. */
  notes?: string | null
}

export interface ProjectMember {
  id: number
  name?: string | null
  preferred_name?: string | null
  email?: string | null
  role?: string | null
}

export interface ProjectThread {
  id: number
  title?: string | null
  updated_at?: string | null
  owner_name?: string | null
  is_owner?: boolean
}

export interface ProjectDetail {
  project: Project
  members?: ProjectMember[]
  /** The newest twenty of its conversations. */
  threads?: ProjectThread[]
  can_edit?: boolean
  /** What the signed-in user is in the account. */
  role?: string
}

/** Everything that the account has, or what the user works on. */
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
  /** How many there are in each status. */
  stats: Partial<Record<string, number>>
}

export const request = createClient({
  base: '/api/projects',
  errors: ['fields', 'error', 'message'],
  fallback: 'Failed to load projects',
})

const PER_PAGE = 25

export async function loadProjects(
  { mode, search, status }: ProjectFilters,
  page: number,
  signal?: AbortSignal,
): Promise<ProjectPage> {
  const { data = [], meta = {} } = await request<ProjectListReply>('/list', {
    query: { page, per_page: PER_PAGE, mode, search: search || null, status: status || null },
    signal,
  })
  const { has_more: hasMore = false, total = 0, stats = {} } = meta
  return { items: data, hasMore, total, stats }
}

interface ProjectListReply {
  data?: ListedProject[]
  meta?: { has_more?: boolean; total?: number; stats?: ProjectPage['stats'] }
}

export const loadProject = (id: number, signal?: AbortSignal): Promise<ProjectDetail> =>
  request<ProjectDetail>(path`/${id}/full`, { signal, fallback: 'Failed to load project' })

export const archiveProject = (id: number) =>
  request(path`/${id}/archive`, { method: 'POST', ...saying('Archive failed') })

export const hasLinks = ({ jira_link, git_repo, google_doc }: ProjectAddresses) =>
  Boolean(jira_link || git_repo || google_doc)

/** What a status is called, and its colour; a list takes an unknown one for active. */
export function statusOf(status: string | null | undefined) {
  const known = PROJECT_STATUSES.find(({ value }) => value === status)
  return known ?? { label: status ? titleCaseKey(status) : 'Active', tone: 'neutral' as const }
}

/** The calendar day has passed, and there is still work to do. */
export function isOverdue({ due_date, status }: ListedProject, now = new Date()): boolean {
  const due = parseServiceTime(due_date)
  return status === 'active' && due !== null && daysAgo(due, now) > 0
}

/** When it is due, for who reads it beside a conversation. */
export const dueDate = ({ due_date }: Pick<ListedProject, 'due_date'>) => projectDate(due_date)

/** "Mar 5, 2025" */
export function projectDate(day: string | null | undefined): string | null {
  const date = parseServiceTime(day)
  return date && formatDate(date, { month: 'short', day: 'numeric', year: 'numeric' })
}
