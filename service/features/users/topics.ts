/*
 * Describes the account's users to the assistant, with their state, role and second factor. The
 * entries are built from the list in `users`, so super admins don't appear.
 */
import type { Topic } from '../../assistant/topics.ts'
import { getSampleLastActiveTime } from '../usage/usage.ts'
import users from './users.ts'

/**
 * Statuses that aren't listed here are shown as they are, such as `archived`.
 */
const STATES: Record<string, string> = { on_hold: 'waiting for approval' }

export const topics: readonly Topic[] = [
  {
    called: 'users',
    pattern: /\b(?:users?|signed in|logins?|security|waiting for approval|has access|invite)\b/i,
    states: ['active', 'archived', 'waiting for approval', 'admin', 'staff', 'client'],
    panel: 'user_manager',
    example: 'Who’s waiting for approval?',
    // The index must come from the unfiltered list, because the dashboard derives the time of last
    // activity from the same position.
    entries: (world) =>
      world
        .use(users)
        .all()
        .map(({ id, name, email, role, account_status: status, mfa_enabled }, index) => ({
          id,
          title: name,
          is: [STATES[status] ?? status, role],
          changed: getSampleLastActiveTime({ account_status: status }, index),
          about: [email],
          needs: status === 'on_hold' ? 'This account needs approval.' : null,
          facts: {
            Role: role,
            'Second factor': `two-factor authentication ${mfa_enabled ? 'on' : 'off'}`,
          },
        })),
  },
]
