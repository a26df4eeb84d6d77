import { emitResourceChanged } from '../../../kit/context/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { flag, id, list, optional, number, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { getLinkIfSafe, path, getUrlIfOnService } from '../../../lib/urls.ts'
import { readBrandSnapshot } from './brand.ts'

const KINDS = ['file', 'brand', 'design'] as const

export type ResourceKind = (typeof KINDS)[number]

const RESOURCE_FIELDS = {
  kind: (value: unknown) => KINDS.find((kind) => kind === value),
  id,
  name: text,
  mime: text,
  size: number,
  /** URL for downloading the item, if it's a file. */
  url: getLinkIfSafe,
  preview_url: getUrlIfOnService,
  /** Number of the page that is shared, if the item is a design. */
  page: optional(number),
  /** Version of the item that its owner has shared. */
  revision: optional(number),
  can_remove: flag,
  snapshot: optional(readBrandSnapshot),
}

/** A file, design or brand kit that its owner has shared with everyone in a project. */
const readProjectResource = object(RESOURCE_FIELDS)

export type ProjectResource = Read<typeof readProjectResource>

/** A creative (a design or brand kit), with the additional data for the panel that displays it. */
const readSharedCreative = object({ ...RESOURCE_FIELDS, project_name: text, can_review: flag })

export type SharedCreative = Read<typeof readSharedCreative>

interface StoredFile {
  id: number
  name: string
  mime?: string | null
  size?: number | null
}

/** Returns a shared file in the format that the preview expects. */
export const toPreviewFile = ({ id, name, mime, size }: StoredFile) => ({
  id,
  name,
  mime: mime || 'application/octet-stream',
  size: size ?? 0,
})

/** One of the user's items that can be shared with a project. */
const readShareableItem = object({ id, name: text, revision: optional(number) })

export const RESOURCE_KINDS: readonly { value: ResourceKind; label: string }[] = [
  { value: 'file', label: 'Files · documents, images & videos' },
  { value: 'brand', label: 'Creatives · Brand kits' },
  { value: 'design', label: 'Creatives · Designs' },
]

const request = createHttpClient({
  base: '/api/projects',
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'This project item could not be loaded.',
})

export async function loadProjectResources(projectId: number, signal: AbortSignal) {
  const { resources } = await request(path`/${projectId}/resources`, {
    signal,
    read: object({ resources: list(readProjectResource) }),
  })
  return resources
}

export const loadSharedCreative = (
  projectId: number,
  creative: Pick<ProjectResource, 'kind' | 'id'>,
  signal: AbortSignal,
): Promise<SharedCreative> =>
  request(path`/${projectId}/resources/${creative.kind}/${creative.id}`, {
    signal,
    read: readSharedCreative,
  })

export interface ShareableItemQuery {
  kind: ResourceKind
  search: string
  offset: number
}

export const SHAREABLE_ITEMS_PER_PAGE = 30

export const loadShareableItems = (
  projectId: number,
  query: ShareableItemQuery,
  signal: AbortSignal,
) =>
  request(path`/${projectId}/resource-choices`, {
    query: { ...query },
    signal,
    read: object({ items: list(readShareableItem), more: flag }),
  })

const idempotentRequest = createIdempotentClient(request, 'client_request_id')

/**
 * Shares an item with everyone in a project. Returns the message from the service, and whether
 * there were no issues.
 */
export async function shareResourceWithProject(
  projectId: number,
  kind: ResourceKind,
  resource_id: number,
) {
  const { message, issues } = await idempotentRequest.update(path`/${projectId}/resources`, {
    changedItem: [projectId, kind, resource_id],
    json: { kind, resource_id },
    read: object({ message: text, issues: list(text) }),
  })
  notifyPanelsOfProjectChange(projectId)
  return {
    message: [message, ...issues].filter(Boolean).join(' '),
    hasNoIssues: issues.length === 0,
  }
}

export async function removeResourceFromProject(
  projectId: number,
  { kind, id }: Pick<ProjectResource, 'kind' | 'id'>,
): Promise<void> {
  await idempotentRequest.update(path`/${projectId}/resources/${kind}/${id}`, {
    changedItem: [projectId, kind, id],
    method: 'DELETE',
  })
  notifyPanelsOfProjectChange(projectId)
}

const notifyPanelsOfProjectChange = (projectId: number) =>
  emitResourceChanged(['projects'], {
    type: 'resource_changed',
    domain: 'projects',
    resource_id: projectId,
  })

export interface ResourceChangeEvent {
  event?: object
  domain?: unknown
  panels?: unknown
}

/** Domains of the events that can affect shared items. Events without a domain count, too. */
const DOMAINS: unknown[] = [undefined, 'projects', 'files', 'creatives']

/** Returns whether a realtime event can mean that the items shared with a project have changed. */
export function affectsProjectResources(changeEvent: ResourceChangeEvent): boolean {
  // Some events are wrapped in another object.
  const { domain, panels }: ResourceChangeEvent = changeEvent.event ?? changeEvent
  return DOMAINS.includes(domain) || (Array.isArray(panels) && panels.includes('projects'))
}
