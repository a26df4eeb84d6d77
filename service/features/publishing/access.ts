/*
 * Decides who can view or work on each publishing tool, and lets administrators change it. Grants
 * are kept in a map with one entry for each tool and id, along with a version that detects
 * conflicting edits. Other features ask `getPermission` before they change something, and can set
 * initial grants with `grantAccess`.
 */
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin } from '../app/session.ts'
import people from '../users/people.ts'

type Permission = 'view' | 'work'
interface Grant {
  user_id: number
  permission: Permission
}

const TYPES = ['newsletters', 'wordpress_site', 'qv_site', 'website_chats']

/**
 * Endpoints for staff permissions: who can see or work on a publishing tool or one of its websites.
 * Features set the initial permissions for their own records:
 * `setAccessGrants('wordpress_site', 5, { 12: 'view' })`.
 */
export default function teamAccess(world: World) {
  const accessByTool = new Map<string, { version: number; grants: Grant[] }>()
  // Ids arrive as text from a path and as numbers from other features. Converting them gives both
  // the same key: "5" and 5 become `wordpress_site 5`.
  const getToolKey = (type: string, id: unknown) => `${type} ${Number(id)}`
  // A tool without an entry has version 0, so the first change to it has to send version 0.
  const getAccessGrants = (toolType: string, id: unknown) =>
    accessByTool.get(getToolKey(toolType, id)) ?? { version: 0, grants: [] }
  const getStaff = () =>
    world
      .use(people)
      .all()
      .filter(({ role }) => role === 'staff')
      .map(({ id, name, email }) => ({ id, name, email }))
  const canManage = () => isAdmin(world.use(session))

  /**
   * Returns the signed-in user's permission for a publishing tool or one of its websites. Undefined
   * if they have none.
   */
  function getCurrentUserPermission(toolType: string, toolId: unknown = 0): Permission | undefined {
    // Administrators can work on everything, with or without a grant. The default id 0 is for
    // tools that aren't divided into websites.
    if (canManage()) return 'work'
    const { user } = world.use(session)
    return getAccessGrants(toolType, toolId).grants.find(({ user_id }) => user_id === user.id)
      ?.permission
  }

  // Everyone can ask for their own access, but only administrators get the staff and the grants;
  // others receive empty lists.
  function getToolAccessResponse(toolType: string, id: unknown) {
    if (!TYPES.includes(toolType)) throw refuse(404, 'This tool no longer exists.')
    const isManager = canManage()
    return {
      success: true,
      team: true,
      can_manage: isManager,
      can_work: getCurrentUserPermission(toolType, id) === 'work',
      ready: true,
      version: getAccessGrants(toolType, id).version,
      staff: isManager ? getStaff() : [],
      grants: isManager ? getAccessGrants(toolType, id).grants : [],
    }
  }

  world.on('GET /api/company-tool-access/:type/:id', ({ params }) =>
    getToolAccessResponse(params.type, params.id),
  )
  world.on('PUT /api/company-tool-access/:type/:id', ({ params: { type, id }, json }) => {
    if (!canManage()) throw refuse(403, 'Only administrators can decide who has access.')
    const { version, grants: sent = [] } = json<{ version: number; grants: Grant[] }>()
    // The ids are converted because they are later compared strictly with numeric user ids.
    const grants = sent.map((given) => ({ ...given, user_id: Number(given.user_id) }))
    const shared = getAccessGrants(type, id)
    // If two administrators open version 1, the first to save makes it version 2. The second still
    // sends 1 and is refused, instead of overwriting the other change unnoticed.
    if (version !== shared.version)
      throw refuse(422, 'Someone else has changed the access since you opened it.')
    const isValidGrant = ({ user_id, permission: given }: Grant) =>
      getStaff().some((person) => person.id === user_id) && ['view', 'work'].includes(given)
    if (!grants.every(isValidGrant))
      throw refuse(422, 'Choose View or Work for active staff members.')
    // The new list replaces the old one, so staff members who aren't in it lose their access.
    accessByTool.set(getToolKey(type, id), { version: version + 1, grants })
    return getToolAccessResponse(type, id)
  })

  function setAccessGrants(
    toolType: string,
    toolId: number,
    permissions: Record<number, Permission>,
  ) {
    const grants = Object.entries(permissions).map(([user, given]) => ({
      user_id: Number(user),
      permission: given,
    }))
    // Replaces existing grants and starts again at version 1.
    accessByTool.set(getToolKey(toolType, toolId), { version: 1, grants })
  }
  setAccessGrants('newsletters', 0, { 12: 'view' })
  setAccessGrants('website_chats', 0, { 12: 'work' })
  return { getPermission: getCurrentUserPermission, grantAccess: setAccessGrants }
}
