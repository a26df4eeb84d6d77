import { createClient } from '../../lib/http.ts'
import { loadPeople } from '../../lib/people.ts'
import { useLoad, type LoadOptions } from './useLoad.ts'

export interface Project {
  id: number
  project_name: string
  /** "active", "on_hold", "completed" or "archived" */
  status: string
}

/** The team, for selects and mentions. */
export const usePeople = (options?: LoadOptions) => useLoad(['the team'], loadPeople, options)

/** All projects of the account; what is chosen from is mostly those that are "active". */
export const useProjects = (options?: LoadOptions) =>
  useLoad(['all projects'], loadProjects, options)

async function loadProjects(signal: AbortSignal): Promise<readonly Project[]> {
  const { projects } = await request('/api/projects', { signal })
  return Array.isArray(projects) ? (projects as Project[]) : []
}

const request = createClient({ fallback: 'The projects could not be loaded.' })
