import { mergeSelectionWithLatest } from '../../../kit/data/mergeSelectionWithLatest.ts'
import { patchLatestRecord } from '../../../kit/data/patchLatestRecord.ts'
import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { flag, id, list, optional, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { loadProject, readProject, projectsRequest } from '../projects.ts'

const readUser = object({
  id,
  name: text,
  role: text,
  /** Id of the company to which the user belongs, if the user is a client. */
  company_id: optional(id),
})

export type ProjectUser = Read<typeof readUser>

/** The data that the form for a project needs. */
export const readEditData = object({
  project: optional(readProject),
  project_members: list(id),
  users: list(readUser),
  companies: list(object({ id, company_name: text })),
  project_lead_id: optional(id),
  can_edit: flag,
})

export type ProjectEditData = Read<typeof readEditData>

/** The values in the form of a project. */
export interface ProjectDraft {
  project_name: string
  company_id: number | null
  type: string
  tech_type: string
  description: string
  jira_link: string
  git_repo: string
  google_doc: string
  start_date: string
  due_date: string
  budget: string
  status: string
  notes: string
  /**
   * Ids of the project's members. They are in ascending order, so that selecting and deselecting a
   * member doesn't count as a change.
   */
  members: number[]
}

const EMPTY_PROJECT: ProjectDraft = {
  project_name: '',
  company_id: null,
  type: '',
  tech_type: '',
  description: '',
  jira_link: '',
  git_repo: '',
  google_doc: '',
  start_date: '',
  due_date: '',
  budget: '',
  status: 'active',
  notes: '',
  members: [],
}

export async function loadProjectEditData(
  projectId: number | 'new',
  signal?: AbortSignal,
): Promise<ProjectEditData> {
  if (projectId === 'new')
    return projectsRequest('/new/full', {
      signal,
      read: readEditData,
      fallbackMessage: 'Failed to load form data',
    })
  const { can_edit } = await loadProject(projectId, signal)
  if (!can_edit) throw new Error("You don't have permission to edit this project.")
  return projectsRequest(path`/${projectId}/full`, {
    read: readEditData,
    query: { for: 'edit' },
    signal,
    fallbackMessage: 'Failed to load edit form',
  })
}

export function getProjectDraft({
  project,
  project_members,
}: Pick<ProjectEditData, 'project' | 'project_members'>): ProjectDraft {
  if (!project) return EMPTY_PROJECT
  return {
    project_name: project.project_name,
    company_id: project.company_id,
    type: project.type,
    tech_type: project.tech_type,
    description: project.description,
    jira_link: project.jira_link,
    git_repo: project.git_repo,
    google_doc: project.google_doc,
    start_date: project.start_date,
    due_date: project.due_date,
    budget: project.budget,
    status: project.status || EMPTY_PROJECT.status,
    notes: project.notes,
    members: sortNumbersAscending(project_members),
  }
}

/**
 * Converts the values of the project form to the body of the save request. Empty fields become
 * null.
 */
export function getProjectRequestBody({
  members,
  company_id,
  budget,
  ...texts
}: ProjectDraft): object {
  const fields = Object.entries(texts).map(([name, text]) => [name, text || null])
  return {
    ...Object.fromEntries(fields),
    project_name: texts.project_name.trim(),
    company_id,
    budget: budget === '' ? null : Number(budget),
    members,
  }
}

const idempotentRequest = createIdempotentClient(projectsRequest)
const SAVE_ERROR = getDefaultErrorMessageOptions('Save failed')

/** Creates a project, and returns its id. */
export async function createProject(draft: ProjectDraft): Promise<number> {
  const { project_id } = await idempotentRequest.create('/create', {
    json: getProjectRequestBody(draft),
    read: object({ project_id: id }),
    ...SAVE_ERROR,
  })
  return project_id
}

/**
 * Saves the changed fields on top of the latest version of the project. `initialDraft` contains the
 * values before the user's changes. `checkNotes` is called with the latest notes before they are
 * overwritten.
 */
export function saveProject(
  projectId: number,
  initialDraft: ProjectDraft,
  changed: Partial<ProjectDraft>,
  checkNotes: (latest: string) => void,
): Promise<ProjectDraft> {
  const loadLatestDraft = async () => getProjectDraft(await loadProjectEditData(projectId))
  const mergeChanges = (latest: ProjectDraft) => {
    if (changed.notes !== undefined) checkNotes(latest.notes)
    const selectedMembers = changed.members ?? initialDraft.members
    const members = mergeSelectionWithLatest(latest.members, initialDraft.members, selectedMembers)
    return { ...changed, members: sortNumbersAscending(members) }
  }
  const sendDraft = async (draft: ProjectDraft) => {
    await projectsRequest(path`/${projectId}/save-json`, {
      method: 'POST',
      json: getProjectRequestBody(draft),
      ...SAVE_ERROR,
    })
    return draft
  }
  return patchLatestRecord({ loadLatest: loadLatestDraft, changes: mergeChanges, save: sendDraft })
}

export const sortNumbersAscending = (ids: readonly number[]) => ids.toSorted((a, b) => a - b)

const isClientUser = ({ role }: ProjectUser) => role === 'client'

export const isStaffUser = ({ role }: ProjectUser) => role === 'admin' || role === 'staff'

/**
 * Returns the clients that can be selected: all of them or, if the project has a company, only the
 * clients of that company.
 */
export const getSelectableClients = (users: readonly ProjectUser[], companyId: number | null) =>
  users.filter(
    (user) => isClientUser(user) && (companyId === null || user.company_id === companyId),
  )

/**
 * Returns the members that stay in a project after its company was changed. Clients of other
 * companies are removed.
 */
export function getMembersAfterCompanyChange(
  companyId: number | null,
  members: readonly number[],
  users: readonly ProjectUser[],
): number[] {
  const clients = getSelectableClients(users, companyId)
  const remainingUsers = users.filter((user) => !isClientUser(user) || clients.includes(user))
  return members.filter((id) => remainingUsers.some((user) => user.id === id))
}
