/*
 * Serves the endpoints for blocking people and for removal requests. The requests and the blocks
 * live in the closure of the exported function, so the handlers share them. Closing an account or
 * leaving a company only adds a pending request; a review later changes its status. The handlers
 * take the user from the session rather than from the request body.
 */
import { dateTimeFromNow, formatLocalSqlDateTime } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin, isAccountOwner } from '../app/session.ts'
import people from '../users/people.ts'

/**
 * A request starts as "pending" and becomes "reviewed". Only "company_removal" requests appear in
 * the administrators' list; "account" requests don't.
 */
interface Removal {
  id: number
  user_id: number
  scope: 'company_removal' | 'account'
  status: string
  created_at: string
  due_at: string
  details: string
  review_notes: string
}

/** Endpoints for blocking users, and for requests to leave the company or to delete the account. */
export default function privacy(world: World) {
  const currentSession = world.use(session)
  const { logins, getTeam } = world.use(people)
  /** For each user, the ids of the users whom they have blocked. */
  const blocked = new Map<number, Set<number>>()
  const removals = world.table<Removal>({
    item: 'request',
    // A function, so the times are computed when it is called, not when the table is defined.
    blank: () => ({
      status: 'pending',
      created_at: getLocalTimeAfterDays(0),
      due_at: getLocalTimeAfterDays(30),
      details: '',
      review_notes: '',
    }),
    sample: [
      {
        user_id: 12,
        scope: 'company_removal',
        created_at: getLocalTimeAfterDays(-2),
        details: 'I’m moving to Boise in the spring.\nPlease keep the photos of my jobs.',
      },
    ],
  })
  const getCurrentUserId = () => currentSession.user.id
  // The empty set for a user without blocks isn't stored in the map. A caller that changes it must
  // put it back.
  const getBlockedUserIds = () => blocked.get(getCurrentUserId()) ?? new Set()
  const canReviewRemovalRequests = () => isAdmin(currentSession)

  world.on('GET /api/privacy/options', () => ({
    account_owner: isAccountOwner(currentSession),
    teams: currentSession.role !== 'client',
    can_manage_company_requests: canReviewRemovalRequests(),
    requests: removals.all().filter(({ user_id }) => user_id === getCurrentUserId()),
  }))
  world.on('GET /api/privacy/company-requests', () => {
    if (!canReviewRemovalRequests())
      throw refuse(403, 'Only administrators can see these requests.')
    // Each request is copied before the email is added, so the stored rows stay as they are. The
    // email is empty if the login no longer exists.
    return {
      requests: removals
        .all()
        .filter(({ scope, status }) => scope === 'company_removal' && status === 'pending')
        .map((request) => ({ ...request, email: logins.find(request.user_id)?.email ?? '' })),
    }
  })
  world.on('POST /api/privacy/company-requests/:id/review', ({ params, json }) => {
    const { notes = '' } = json<{ notes: string }>()
    // Spaces at the ends don't count: "ok" padded to 12 characters still has a length of 2 and is
    // refused.
    if (notes.trim().length < 10) throw refuse(422, 'Write a short note to the requester.')
    // The new status takes the request out of the pending list, but it still appears among the
    // requester's own requests.
    removals.change(params.id, { status: 'reviewed', review_notes: notes })
    return { success: true, message: 'Review saved. The requester was notified.' }
  })

  world.on('GET /api/safety/blocks', () => ({
    people: getTeam().filter(({ id }) => id !== getCurrentUserId()),
    blocked_ids: [...getBlockedUserIds()].map(String),
  }))
  world.on('POST /api/safety/blocks', ({ json }) => {
    const { user_id: id = 0, blocked: isBlocked } = json<{ user_id: number; blocked: boolean }>()
    const ids = getBlockedUserIds()
    if (isBlocked) ids.add(id)
    else ids.delete(id)
    // Needed for a user's first block, when the set is new and not in the map yet.
    blocked.set(getCurrentUserId(), ids)
  })

  world.on('DELETE /api/privacy/account', ({ json }) => {
    const { password, confirmation, reason = '', scope } = json<Record<string, string>>()
    if (confirmation !== 'DELETE') throw refuse(422, 'Type DELETE to confirm.')
    if (!password || password === 'wrong') throw refuse(422, 'That password is not correct.')
    // Both conditions must hold. An owner who sends another scope, or a user who isn't the owner,
    // gets a company removal request instead.
    const isWhole = isAccountOwner(currentSession) && scope === 'account'
    removals.add({
      user_id: getCurrentUserId(),
      scope: isWhole ? 'account' : 'company_removal',
      details: reason,
    })
    // The 30 days in this message match the default due date of a request. Change them together.
    return isWhole
      ? { message: 'Your account is closed and will be deleted in 30 days.', access_disabled: true }
      : { message: 'Your request was sent to your administrator.', access_disabled: false }
  })
}

/**
 * Returns the time in `days` days, for example "2026-12-22 09:00". The service uses this format for
 * times that the app displays unchanged.
 */
const getLocalTimeAfterDays = (days: number) => formatLocalSqlDateTime(dateTimeFromNow(days))
