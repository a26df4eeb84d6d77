import type { Bootstrap, SessionUser } from '../../../src/lib/session.ts'
import { ACCOUNT, PEOPLE } from '../../company/company.ts'
import type { World } from '../../world/world.ts'

type Facts = Bootstrap & Required<Pick<Bootstrap, 'user' | 'role'>>

/**
 * Who is signed in: the company's owner, with the setup tour behind her, until a test signs in
 * somebody else. Read it inside your handlers: `world.use(session).user.id`.
 */
export default function session(world: World): Facts {
  const { id, name, preferred_name, role } = PEOPLE[0]
  const facts: Facts = {
    csrfToken: world.csrfToken,
    user: {
      id,
      name,
      preferred_name,
      preferred_model: 'balanced',
      account_id: ACCOUNT.id,
      getting_started_progress: { _tour_dismissed_at: '2026-11-02T09:00:00Z' },
    },
    role,
    accountId: ACCOUNT.id,
    canAccessMemory: true,
    toolMenu: null,
    clientToolAccess: { image_generation: true },
    financePanelEnabled: true,
    persona: 'quorvin',
    personaProfile: { key: 'quorvin', name: 'Quorvin', voice_key: 'quorvin' },
    chatAvatarEnabled: false,
    displayName: ACCOUNT.name,
    mobile: { pusherKey: 'local', pusherCluster: 'local' },
    emailSlug: ACCOUNT.slug,
  }
  world.on('GET /api/csrf-token', () => ({ csrf_token: world.csrfToken }))
  return facts
}

export type SignIn = Partial<Omit<Bootstrap, 'user'>> & { user?: Partial<SessionUser> }

/** `{ user: { id: 12 } }` is Tom, with his name and role; `{ role: 'staff' }` changes the role alone. */
export function signIn(facts: Facts, { user, ...others }: SignIn): void {
  const person = PEOPLE.find(({ id }) => id === user?.id)
  if (person) {
    const { role, ...named } = person
    Object.assign(facts, { role, user: { ...facts.user, ...named } })
  }
  Object.assign(facts, others, { user: { ...facts.user, ...user } })
}
