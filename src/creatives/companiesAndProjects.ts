import { useLoad, type Loaded } from '../kit/data/index.ts'
import { createHttpClient } from '../lib/http.ts'
import { id, list, optional, object, text, type Read } from '../lib/read.ts'
import type { DesignSummary } from './document/records.ts'

const readCompanies = object({ data: list(object({ id, company_name: text })) })
const readProjects = object({
  data: list(object({ id, project_name: text, company_id: optional(id) })),
})

export type Company = Read<typeof readCompanies>['data'][number]
/** A project that the user belongs to. */
export type OwnProject = Read<typeof readProjects>['data'][number]

const sendRequest = createHttpClient({ fallbackMessage: 'The list could not be loaded.' })

/**
 * Returns a loaded list of companies or projects, or undefined until it has loaded. If loading
 * fails, returns an empty list, so that designs show the number of their company or project instead
 * of its name.
 */
const getListOnceSettled = <Entry>({ data, settled }: Loaded<Entry[]>) =>
  data ?? (settled ? [] : undefined)

export const useCompanies = (): readonly Company[] | undefined =>
  getListOnceSettled(
    useLoad(
      ['companies of designs'],
      async (signal) => {
        const address = '/api/companies/list?per_page=100'
        const { data } = await sendRequest(address, { signal, read: readCompanies })
        return data
      },
      { fromCache: true },
    ),
  )

export const useOwnProjects = (): readonly OwnProject[] | undefined =>
  getListOnceSettled(
    useLoad(
      ['projects of designs'],
      async (signal) => {
        const address = '/api/projects/list?mode=mine&per_page=100'
        const { data } = await sendRequest(address, { signal, read: readProjects })
        return data
      },
      { fromCache: true },
    ),
  )

/**
 * Returns the names of a design's company and project, such as "Brightwater Roofing · Harbor
 * Street".
 */
export function describeCompanyAndProject(
  { company_id, project_id }: Pick<DesignSummary, 'company_id' | 'project_id'>,
  companies: readonly Company[] | undefined,
  projects: readonly OwnProject[] | undefined,
): string {
  const companyId = Number(company_id)
  const projectId = Number(project_id)
  const getCompanyName = () => {
    if (!companies) return '…'
    const company = companies.find((each) => each.id === companyId)
    return company?.company_name || `Company #${companyId}`
  }
  const getProjectName = () => {
    if (!projects) return '…'
    const project = projects.find((each) => each.id === projectId)
    return project?.project_name || `Project #${projectId}`
  }
  const names = [companyId > 0 && getCompanyName(), projectId > 0 && getProjectName()]
  return names.filter(Boolean).join(' · ') || 'Personal design'
}
