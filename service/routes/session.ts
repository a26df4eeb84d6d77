/*
 * Builds the facts about the signed-in person that the app starts with and returns them to the
 * caller; the one route here serves just the CSRF token. Both take that token from `world`, so
 * they match as long as it stays the same.
 */
import type { Bootstrap } from '../../src/lib/session.ts'
import { ACCOUNT, PEOPLE } from '../company.ts'
import type { World } from '../world.ts'

/** Who is signed in: the company's owner, with the setup tour behind her. */
export default function session(world: World): Bootstrap {
  // Whoever stands first in `PEOPLE` is signed in, so reordering that list changes the user.
  const { id, name, preferred_name, role } = PEOPLE[0]
  const facts: Bootstrap = {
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
