/*
 * Exchanges memories with the service under `/admin/memory`: it loads them page by page and
 * creates, edits, shares and deletes them. `loadMemories` reads a response with `readPage` and
 * hands its parts on under shorter names. The functions that change existing memories take ids,
 * which come with the loaded records. They all send through one `request` client, which creation
 * wraps so that a repeated attempt can be recognized. The tables at the end hold the words and
 * icons for audiences.
 */
import type { IconName } from '../../kit/icons/index.ts'
import { createHttpClient, RequestError } from '../../lib/http.ts'
import {
  anyId,
  toObjectOrEmpty,
  id,
  list,
  optional,
  number,
  type Read,
  object,
  text,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'

/** Reads a memory of the assistant. Its key looks like "policy::Returns::opening_hours". */
const readMemory = object({
  id,
  memory_key: text,
  memory_value: text,
  /** One of `AUDIENCES`. Unknown values are shown as private. */
  audience: text,
  /** The memory's tags, separated by commas. */
  tags: text,
  owner_name: text,
  thread_id: optional(anyId),
  updated_at: text,
})

/**
 * Derived from the reader, so the type and the check at run time can't drift apart.
 */
export type MemoryRecord = Read<typeof readMemory>

/**
 * An empty string means that a filter isn't set. `loadMemories` relies on this to leave it out of
 * the query.
 */
export const NO_FILTERS = { owner: '', audience: '', tag: '', keyword: '' }
export type MemoryFilters = typeof NO_FILTERS

const readPage = object({
  memories: list(readMemory),
  stats: object({ all: number, staff: number, admin: number, private: number }),
  users: list(object({ id, name: text })),
  all_tags: list(text),
  pagination: optional(
    object({
      current_page: number,
      last_page: number,
      total: number,
      first_item: number,
      last_item: number,
    }),
  ),
  /** The filters that the service has applied. Null for those that aren't set. */
  filters: toObjectOrEmpty,
})

export const ACCESS_DENIED = 'Access denied — Memory Manager is admin-only.'

const request = createHttpClient({
  base: '/admin/memory',
  errorMessageSources: [],
  fallbackMessage: 'Failed to load memories',
})

export async function loadMemories(filters: MemoryFilters, page: number, signal: AbortSignal) {
  // For example, an audience of "staff" with the other filters empty sends only `audience=staff`.
  // Page 2 adds `page=2`, while page 1 adds nothing, because spreading `false` into an object has
  // no effect.
  const activeFilters = Object.entries(filters).filter(([, value]) => value !== '')
  const response = await request('', {
    read: readPage,
    query: { ...Object.fromEntries(activeFilters), ...(page > 1 && { page }) },
    signal,
    fallbackMessage: (status) => (status === 403 ? ACCESS_DENIED : `Request failed (${status})`),
  })
  const { memories: items, pagination } = response
  // On page 2 of 3 `hasMore` is true, on page 3 of 3 it's false. A response without pagination
  // counts as complete.
  return {
    items,
    hasMore: pagination !== null && pagination.current_page < pagination.last_page,
    pagination,
    stats: response.stats,
    users: response.users,
    tags: response.all_tags,
    filters: response.filters,
  }
}

export const deleteMemories = (memoryIds: readonly number[]) =>
  request('/delete', {
    method: 'POST',
    json: { ids: memoryIds },
    fallbackMessage: memoryIds.length === 1 ? 'Failed to delete memory' : 'Bulk delete failed.',
  })

export const changeMemoryAudience = (memoryIds: readonly number[], audience: string) =>
  request('/audience', {
    method: 'POST',
    json: { ids: memoryIds, audience },
    fallbackMessage: 'Audience update failed.',
  })

export interface NewMemory {
  audience: string
  key: string
  value: string
  tags: string
}

/**
 * Deleting a memory or setting a field twice ends in the same state, but creating twice could
 * leave two memories. That's why only creation uses this client.
 */
const idempotentRequest = createIdempotentClient(request)

export const createMemory = (json: NewMemory) =>
  idempotentRequest.create('/create', {
    json,
    errorMessageSources: ['message', 'error'],
    fallbackMessage: 'Failed to create knowledge',
  })

/**
 * These names are sent to the service as `field`, so they have to stay the same as in
 * `readMemory`.
 */
export type MemoryEdit = Pick<MemoryRecord, 'memory_key' | 'memory_value' | 'audience' | 'tags'>

/** Saves the changed fields of a memory. The service only accepts one field per request. */
export async function updateMemory(memoryId: number, changed: Partial<MemoryEdit>): Promise<void> {
  // The requests run at the same time, one per changed field. `Promise.all` would reject on the
  // first failure while others were still running; this waits for all of them. Fields that were
  // accepted stay saved even if another one fails. Without changes, nothing is sent.
  const results = await Promise.allSettled(
    Object.entries(changed).map(([field, value]) =>
      request('/update', { method: 'POST', json: { id: memoryId, field, value } }),
    ),
  )
  const failures = results.flatMap((result) =>
    result.status === 'rejected' ? [result.reason] : [],
  )
  // Other failures, such as a lost connection, have a message of their own.
  const nonHttpFailure = failures.find(
    (failure) => !(failure instanceof RequestError && failure.kind === 'http'),
  )
  // If one field gets an HTTP error and another loses the connection, the connection error is
  // thrown, whichever field came first. HTTP errors alone are summed up in one general message.
  if (nonHttpFailure) throw nonHttpFailure
  if (failures.length > 0) throw new Error('Some fields failed to update. Please try again.')
}

export const AUDIENCES = [
  {
    value: 'all',
    label: 'Everyone (All)',
    icon: 'globe',
    help: 'All clients, staff, and admins will see this knowledge.',
  },
  {
    value: 'staff',
    label: 'Staff + Admins',
    icon: 'person',
    help: 'Only staff members and admins will see this knowledge.',
  },
  {
    value: 'admin',
    label: 'Admins Only',
    icon: 'lock',
    help: 'Only admins will see this knowledge.',
  },
  {
    value: 'private',
    label: 'Private',
    icon: 'person',
    help: 'Only you will see this memory. Not shared with other users.',
  },
] as const satisfies readonly { icon: IconName; [words: string]: string }[]

/**
 * The keys match the `value`s of `AUDIENCES`. The service's audience is read as free text, so a
 * lookup can find nothing and the caller needs a fallback.
 */
export const MEMORY_AUDIENCE_BADGES: Record<string, { icon: IconName; label: string }> = {
  all: { icon: 'globe', label: 'Everyone' },
  staff: { icon: 'person', label: 'Staff' },
  admin: { icon: 'lock', label: 'Admin' },
  private: { icon: 'person', label: 'Private' },
}
