import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { rethrowVersionErrorAsConflict } from '../../lib/rethrowVersionErrorAsConflict.ts'
import { flag, idAsIs, list, oneOf, object, text, type Read } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'

/** Tools and websites to which managers can give individual staff members access. */
export type AccessType = 'newsletters' | 'wordpress_site' | 'qv_site' | 'website_chats'

/**
 * Access settings of a tool or a website: which team members can view it, and which can work in it.
 */
export type TeamAccess = Read<typeof readTeamAccess>
const readTeamAccess = object({
  /**
   * Whether the user belongs to a team. If not, there is no one to share the tool or website with.
   */
  team: flag,
  /** True if the current user can change these access settings. */
  can_manage: flag,
  /** True if the current user can make changes in the tool. */
  can_work: flag,
  /** False while the service can't store access settings. */
  ready: flag,
  /**
   * Version of these settings. It is sent back on save, so that the service can detect changes by
   * others.
   */
  version: (value: unknown) => value ?? null,
  staff: list(object({ id: idAsIs, name: text, email: text })),
  grants: list(object({ user_id: idAsIs, permission: oneOf('view', 'work') })),
})

/** Selected permission of each staff member, by their id. An empty string means no access. */
export type PermissionsByStaffId = Record<string, '' | 'view' | 'work'>

export const getPermissionsByStaffId = ({ staff, grants }: TeamAccess): PermissionsByStaffId =>
  Object.fromEntries(
    staff.map((person) => [
      person.id,
      grants.find(({ user_id: user }) => String(user) === String(person.id))?.permission ?? '',
    ]),
  )

/**
 * Converts permissions back to the service's format. People who are no longer on the staff lose
 * their access.
 */
const toGrants = (permissions: PermissionsByStaffId, { staff }: TeamAccess) =>
  staff.flatMap(({ id: user_id }) => {
    const permission = permissions[user_id]
    return permission ? [{ user_id, permission }] : []
  })

const request = createHttpClient({
  base: '/api/company-tool-access',
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'Access could not be saved.',
})
const idempotentRequest = createIdempotentClient(request)

const getTeamAccessPath = (type: AccessType, resourceId: number | string) =>
  path`/${type}/${resourceId}`

export const loadTeamAccess = (
  type: AccessType,
  resourceId: number | string,
  signal: AbortSignal,
) =>
  request(getTeamAccessPath(type, resourceId), {
    ...getDefaultErrorMessageOptions('Team access could not be loaded.'),
    // Show the message above instead of the service's.
    errorMessageSources: [],
    read: readTeamAccess,
    signal,
  })

export function saveTeamAccess(
  type: AccessType,
  resourceId: number | string,
  permissions: PermissionsByStaffId,
  original: TeamAccess,
) {
  const grants = toGrants(permissions, original)
  return idempotentRequest
    .update(getTeamAccessPath(type, resourceId), {
      method: 'PUT',
      json: { version: original.version, grants },
      // Leave out the version, which may change before a retry.
      identity: grants,
      read: readTeamAccess,
    })
    .catch(rethrowVersionErrorAsConflict)
}
