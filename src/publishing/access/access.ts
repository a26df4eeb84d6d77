import { createClient, failureMessage, rethrowAsConflict } from '../../lib/http.ts'
import { flag, idAsIs, list, oneOf, record, text, type Read } from '../../lib/read.ts'
import { createOnce } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'

/** What a team shares with its staff, one by one. */
export type AccessType = 'newsletters' | 'wordpress_site' | 'qv_site' | 'website_chats'

/** Who of a team may see a tool or one of its websites, and who may work there. */
export type TeamAccess = Read<typeof readTeamAccess>
const readTeamAccess = record({
  /** Whoever works alone has nothing to share. */
  team: flag,
  /** The reader decides about it. */
  can_manage: flag,
  /** The reader may make changes. */
  can_work: flag,
  /** False while the service can't store any. */
  ready: flag,
  /** Goes back as it came. */
  version: (value: unknown) => value ?? null,
  staff: list(record({ id: idAsIs, name: text, email: text })),
  grants: list(record({ user_id: idAsIs, permission: oneOf('view', 'work') })),
})

/** What each person may do, by their id; '' is nothing. */
type AccessChoices = Record<string, '' | 'view' | 'work'>

export const choicesOf = ({ staff, grants }: TeamAccess): AccessChoices =>
  Object.fromEntries(
    staff.map((person) => [
      person.id,
      grants.find(({ user_id: user }) => String(user) === String(person.id))?.permission ?? '',
    ]),
  )

/** Those who are no longer among the staff lose what they had. */
const grantsOf = ({ staff }: TeamAccess, choices: AccessChoices) =>
  staff.flatMap(({ id: user_id }) => {
    const permission = choices[user_id]
    return permission ? [{ user_id, permission }] : []
  })

const request = createClient({
  base: '/api/company-tool-access',
  errors: ['message', 'error'],
  fallback: 'Access could not be saved.',
})
const once = createOnce(request)

const addressOf = (type: AccessType, resourceId: number | string) => path`/${type}/${resourceId}`

export const loadAccess = (type: AccessType, resourceId: number | string, signal: AbortSignal) =>
  request(addressOf(type, resourceId), {
    ...failureMessage('Team access could not be loaded.'),
    errors: [],
    read: readTeamAccess,
    signal,
  })

export function saveAccess(
  type: AccessType,
  resourceId: number | string,
  access: TeamAccess,
  choices: AccessChoices,
) {
  const grants = grantsOf(access, choices)
  return once
    .set(addressOf(type, resourceId), {
      method: 'PUT',
      json: { version: access.version, grants },
      about: grants,
      read: readTeamAccess,
    })
    .catch(rethrowAsConflict)
}
