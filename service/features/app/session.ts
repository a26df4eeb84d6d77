import type { SessionData, Role, SessionUser } from '../../../src/lib/session.ts'
import { ACCOUNT, OWNER } from '../../company/company.ts'
import type { World } from '../../world/world.ts'
import toolMenu from '../tool-menu/toolMenu.ts'
import people, { canManageMemory } from '../users/people.ts'

/**
 * The signed-in user and their settings. Changes to `user` are stored in the user's record, so they
 * still apply at the next sign-in.
 */
interface Session extends Omit<SessionData, 'user' | 'role'> {
  get user(): Required<SessionUser>
  set user(facts: Partial<SessionUser>)
  role: Role
}

/**
 * The current session. The company's owner is signed in and has finished the setup tour, until a
 * test signs in someone else. Read it inside your handlers: `world.use(session).user.id`.
 */
export default function session(world: World): Session {
  const { logins } = world.use(people)
  let id: number = OWNER.id
  world.on('GET /api/csrf-token', () => ({ csrf_token: world.csrfToken }))
  return {
    csrfToken: world.csrfToken,
    get user() {
      const { name, preferred_name, preferred_model, getting_started_progress } = logins.get(id)
      return {
        id,
        name,
        preferred_name: preferred_name ?? '',
        preferred_model,
        account_id: ACCOUNT.id,
        getting_started_progress,
      }
    },
    set user(facts) {
      id = logins.change(facts.id ?? id, facts).id
    },
    get role() {
      return logins.get(id).role
    },
    set role(role) {
      logins.change(id, { role })
    },
    accountId: ACCOUNT.id,
    get canAccessMemory() {
      return canManageMemory(logins.get(id))
    },
    get toolMenu() {
      return world.use(toolMenu).tools.createCurrentUserMenuResponse()
    },
    clientToolAccess: { image_generation: true },
    financePanelEnabled: true,
    persona: 'quorvin',
    personaProfile: { key: 'quorvin', name: 'Quorvin', voice_key: 'quorvin' },
    chatAvatarEnabled: false,
    displayName: ACCOUNT.name,
    mobile: { pusherKey: 'local', pusherCluster: 'local' },
    emailSlug: ACCOUNT.slug,
  }
}

export const isAdmin = ({ role }: Session) => role === 'admin' || role === 'super_admin'

export const isAccountOwner = ({ user }: Session) => user.id === OWNER.id

export type SignIn = Partial<Omit<SessionData, 'user' | 'canAccessMemory' | 'toolMenu'>> & {
  user?: Partial<SessionUser>
}

/**
 * Changes the signed-in user or other values of the session. `{ user: { id: 12 } }` signs in Tom
 * with his current data, and `{ role: 'staff' }` only changes the role.
 */
export function applySignInToSession(
  currentSession: Session,
  { user, ...otherFields }: SignIn,
): void {
  if (user) currentSession.user = user
  Object.assign(currentSession, otherFields)
}
