import { emitResourceChanged } from '../../../kit/context/index.ts'
import { createClient } from '../../../lib/http.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { BrandSnapshot } from './brand.ts'

export type ResourceKind = 'file' | 'brand' | 'design'

/** Something that its owner has shared with everybody in a project. */
export interface ProjectResource {
  kind: ResourceKind
  id: number
  name: string
  mime?: string | null
  size?: number | null
  /** Where a file is downloaded. */
  url?: string | null
  preview_url?: string | null
  /** The page of a design. */
  page?: number | null
  /** The version that was shared. */
  revision?: number | null
  can_remove?: boolean
  snapshot?: BrandSnapshot | null
}

/** The same, opened by itself. */
export interface SharedCreative extends ProjectResource {
  project_name?: string | null
  can_review?: boolean
}

interface StoredFile {
  id: number
  name: string
  mime?: string | null
  size?: number | null
}

/** A shared file as its preview wants it. */
export const fileToView = ({ id, name, mime, size }: StoredFile) => ({
  id,
  name,
  mime: mime ?? 'application/octet-stream',
  size: size ?? 0,
})

export interface ResourceChoice {
  id: number
  name: string
  revision?: number | null
}

export const RESOURCE_KINDS: readonly { value: ResourceKind; label: string }[] = [
  { value: 'file', label: 'Files · documents, images & videos' },
  { value: 'brand', label: 'Creatives · Brand kits' },
  { value: 'design', label: 'Creatives · Designs' },
]

const request = createClient({
  base: '/api/projects',
  errors: ['message', 'error'],
  fallback: 'This project item could not be loaded.',
})

export async function loadResources(projectId: number, signal: AbortSignal) {
  const { resources = [] } = await request<{ resources?: ProjectResource[] }>(
    path`/${projectId}/resources`,
    { signal },
  )
  return resources
}

export const loadCreative = (
  projectId: number,
  { kind, id }: Pick<ProjectResource, 'kind' | 'id'>,
  signal: AbortSignal,
): Promise<SharedCreative> =>
  request<SharedCreative>(path`/${projectId}/resources/${kind}/${id}`, { signal })

export interface ChoiceQuery {
  kind: ResourceKind
  search: string
  offset: number
}

export const CHOICES_AT_ONCE = 30

export async function loadChoices(projectId: number, query: ChoiceQuery, signal: AbortSignal) {
  const { items = [], more } = await request<{ items?: ResourceChoice[]; more?: boolean }>(
    path`/${projectId}/resource-choices`,
    { query: { ...query }, signal },
  )
  return { items, more: more === true }
}

const once = createOnce(request, 'client_request_id')

/** What the service says about it. */
export async function shareResource(projectId: number, kind: ResourceKind, resource_id: number) {
  const { message, issues = [] } = await once<{ message?: string; issues?: string[] }>(
    path`/${projectId}/resources`,
    { json: { kind, resource_id } },
  )
  tellOthers(projectId)
  return [message, ...issues].filter(Boolean).join(' ')
}

export async function removeResource(
  projectId: number,
  { kind, id }: Pick<ProjectResource, 'kind' | 'id'>,
): Promise<void> {
  await once(path`/${projectId}/resources/${kind}/${id}`, { method: 'DELETE' })
  tellOthers(projectId)
}

const tellOthers = (projectId: number) =>
  emitResourceChanged(['projects'], {
    type: 'resource_changed',
    domain: 'projects',
    resource_id: projectId,
  })

interface Change {
  event?: object
  domain?: unknown
  panels?: unknown
}

const DOMAINS: unknown[] = [undefined, 'projects', 'files', 'creatives']

/** Whether news can be about what is shared in a project. */
export function concernsResources(detail: Change): boolean {
  const { domain, panels }: Change = detail.event ?? detail
  return DOMAINS.includes(domain) || (Array.isArray(panels) && panels.includes('projects'))
}
