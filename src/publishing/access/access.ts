import { createClient, failureMessage, rethrowAsConflict } from '../../lib/http.ts'
import { flag, idAsIs, list, oneOf, record, text, type Read } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'

/** What a team can share with individual staff members. */
export type AccessType = 'newsletters' | 'wordpress_site' | 'qv_site' | 'website_chats'

/** Who in a team can see a tool or one of its websites, and who can work there. */
export type TeamAccess = Read<typeof readTeamAccess>
const readTeamAccess = record({
  /** False for users without a team. They have nothing to share. */
  team: flag,
  /** The current user can change access. */
  can_manage: flag,
  /** The current user can make changes in the tool. */
  can_work: flag,
  /** False while the service can't store access settings. */
  ready: flag,
  /** Sent back unchanged. */
  version: (value: unknown) => value ?? null,
  staff: list(record({ id: idAsIs, name: text, email: text })),
  grants: list(record({ user_id: idAsIs, permission: oneOf('view', 'work') })),
})

/** Permission of each person, by their id. An empty string means no access. */
type AccessChoices = Record<string, '' | 'view' | 'work'>

export const getChoices = ({ staff, grants }: TeamAccess): AccessChoices =>
  Object.fromEntries(
    staff.map((person) => [
      person.id,
      grants.find(({ user_id: user }) => String(user) === String(person.id))?.permission ?? '',
    ]),
  )

/** People who have left the staff lose their access. */
const createGrants = ({ staff }: TeamAccess, choices: AccessChoices) =>
  staff.flatMap(({ id: user_id }) => {
    const permission = choices[user_id]
    return permission ? [{ user_id, permission }] : []
  })

const request = createClient({
  base: '/api/company-tool-access',
  errorSources: ['message', 'error'],
  fallback: 'Access could not be saved.',
})
const once = createIdempotentClient(request)

const getPath = (type: AccessType, resourceId: number | string) => path`/${type}/${resourceId}`

export const loadAccess = (type: AccessType, resourceId: number | string, signal: AbortSignal) =>
  request(getPath(type, resourceId), {
    ...failureMessage('Team access could not be loaded.'),
    errorSources: [],
    read: readTeamAccess,
    signal,
  })

export function saveAccess(
  type: AccessType,
  resourceId: number | string,
  access: TeamAccess,
  choices: AccessChoices,
) {
  const grants = createGrants(access, choices)
  return once
    .set(getPath(type, resourceId), {
      method: 'PUT',
      json: { version: access.version, grants },
      identity: grants,
      read: readTeamAccess,
    })
    .catch(rethrowAsConflict)
}
