import { createHttpClient } from '../../lib/http.ts'
import { loadTeamMembers } from '../../lib/people.ts'
import { id, list, object, text, type Read } from '../../lib/read.ts'
import { useLoad, type LoadOptions } from './useLoad.ts'

const readProject = object({
  id,
  project_name: text,
  company_name: text,
  /** Status of the project: "active", "on_hold", "completed" or "archived". */
  status: text,
})

export type Project = Read<typeof readProject>

/** All projects of the account. Select fields usually offer only those that are "active". */
export const useProjects = (options?: LoadOptions) =>
  useLoad(['all projects'], loadProjects, options)

async function loadProjects(signal: AbortSignal): Promise<readonly Project[]> {
  const { projects } = await request('/api/projects', {
    signal,
    read: object({ projects: list(readProject) }),
  })
  return projects
}

const request = createHttpClient({ fallbackMessage: 'The projects could not be loaded.' })

interface ProjectNames {
  project_name: string
  company_name?: string | null
}

/**
 * Returns a function that helps to distinguish projects with the same name: it returns the name of
 * a project's company if another project has the same name, and otherwise an empty string.
 */
export function createCompanyHintGetter(projects: readonly ProjectNames[]) {
  const duplicateNames = findDuplicateNames(projects.map(({ project_name: name }) => name))
  return ({ project_name: name, company_name: companyName }: ProjectNames): string =>
    (duplicateNames.has(name) && companyName) || ''
}

interface ProjectOption {
  id: number | string | null
  name: string
}

/**
 * Returns a function that formats the name of a project for a select field. If several projects
 * have the same name, it adds the company: "Kitchen — Milton Bakery". The options of select fields
 * don't contain the company, so it is loaded if it is needed.
 */
export function useProjectLabelFormatter(listedProjects: readonly ProjectOption[]) {
  const duplicateNames = findDuplicateNames(listedProjects.map(({ name }) => name))
  const { data: projects } = useProjects({ enabled: duplicateNames.size > 0 })
  return ({ id: key, name }: ProjectOption): string => {
    const project =
      duplicateNames.has(name) && projects?.find(({ id }) => String(id) === String(key))
    return project && project.company_name ? `${name} — ${project.company_name}` : name
  }
}

const findDuplicateNames = (names: readonly string[]): ReadonlySet<string> =>
  new Set(names.filter((name, index) => names.indexOf(name) < index))

/** The team members, for select fields and mentions. */
export const useTeamMembers = (options?: LoadOptions) =>
  useLoad(['the team'], loadTeamMembers, options)
