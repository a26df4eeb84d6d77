import { createClient } from '../../lib/http.ts'
import { loadPeople } from '../../lib/people.ts'
import { id, list, record, text, type Read } from '../../lib/read.ts'
import { useLoad, type LoadOptions } from './useLoad.ts'

const readProject = record({
  id,
  project_name: text,
  company_name: text,
  /** "active", "on_hold", "completed" or "archived" */
  status: text,
})

export type Project = Read<typeof readProject>

interface Owned {
  project_name: string
  company_name?: string | null
}

/** Whose a project is, where others have its name: six customers may each have a "Kitchen". */
export function whoseProject(projects: readonly Owned[]) {
  const shared = namesOfSeveral(projects.map(({ project_name: name }) => name))
  return ({ project_name: name, company_name: owner }: Owned): string =>
    (shared.has(name) && owner) || ''
}

interface Listed {
  /** The project's, as a number or a text. */
  id: number | string | null
  name: string
}

/** The same for selects whose lists know no companies: "Kitchen — Milton Bakery". */
export function useProjectLabel(listed: readonly Listed[]) {
  const shared = namesOfSeveral(listed.map(({ name }) => name))
  const { data: projects } = useProjects({ when: shared.size > 0 })
  return ({ id: key, name }: Listed): string => {
    const project = shared.has(name) && projects?.find((known) => String(known.id) === String(key))
    return project && project.company_name ? `${name} — ${project.company_name}` : name
  }
}

const namesOfSeveral = (names: readonly string[]): ReadonlySet<string> =>
  new Set(names.filter((name, index) => names.indexOf(name) < index))

/** The team, for selects and mentions. */
export const usePeople = (options?: LoadOptions) => useLoad(['the team'], loadPeople, options)

/** All projects of the account; what is chosen from is mostly those that are "active". */
export const useProjects = (options?: LoadOptions) =>
  useLoad(['all projects'], loadProjects, options)

async function loadProjects(signal: AbortSignal): Promise<readonly Project[]> {
  const { projects } = await request('/api/projects', {
    signal,
    read: record({ projects: list(readProject) }),
  })
  return projects
}

const request = createClient({ fallback: 'The projects could not be loaded.' })
