import { daysFromNow, wallTime } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session, { isAdmin, isOwner } from '../app/session.ts'
import people from '../users/people.ts'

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

/** Blocked users, and requests to leave. The responses depend on who is signed in. */
export default function privacy(world: World) {
  const currentSession = world.use(session)
  const { logins, team } = world.use(people)
  /** Blocked users, by the user who has blocked them. */
  const blocked = new Map<number, Set<number>>()
  const removals = world.table<Removal>({
    item: 'request',
    blank: () => ({
      status: 'pending',
      created_at: toServerTime(0),
      due_at: toServerTime(30),
      details: '',
      review_notes: '',
    }),
    sample: [
      {
        user_id: 12,
        scope: 'company_removal',
        created_at: toServerTime(-2),
        details: 'I am moving to Boise in spring.\nPlease keep the pictures of my jobs.',
      },
    ],
  })
  const me = () => currentSession.user.id
  const blockedByMe = () => blocked.get(me()) ?? new Set()
  const canReview = () => isAdmin(currentSession)

  world.on('GET /api/privacy/options', () => ({
    account_owner: isOwner(currentSession),
    teams: currentSession.role !== 'client',
    can_manage_company_requests: canReview(),
    requests: removals.all().filter(({ user_id }) => user_id === me()),
  }))
  world.on('GET /api/privacy/company-requests', () => {
    if (!canReview()) throw refuse(403, 'Only administrators can see these requests.')
    return {
      requests: removals
        .all()
        .filter(({ scope, status }) => scope === 'company_removal' && status === 'pending')
        .map((request) => ({ ...request, email: logins.find(request.user_id)?.email ?? '' })),
    }
  })
  world.on('POST /api/privacy/company-requests/:id/review', ({ params, json }) => {
    const { notes = '' } = json<{ notes: string }>()
    if (notes.trim().length < 10) throw refuse(422, 'Write a short note to the requester.')
    removals.change(params.id, { status: 'reviewed', review_notes: notes })
    return { success: true, message: 'Review saved. The requester was notified.' }
  })

  world.on('GET /api/safety/blocks', () => ({
    people: team().filter(({ id }) => id !== me()),
    blocked_ids: [...blockedByMe()].map(String),
  }))
  world.on('POST /api/safety/blocks', ({ json }) => {
    const { user_id: id = 0, blocked: isBlocked } = json<{ user_id: number; blocked: boolean }>()
    const ids = blockedByMe()
    if (isBlocked) ids.add(id)
    else ids.delete(id)
    blocked.set(me(), ids)
  })

  world.on('DELETE /api/privacy/account', ({ json }) => {
    const { password, confirmation, reason = '', scope } = json<Record<string, string>>()
    if (confirmation !== 'DELETE') throw refuse(422, 'Type DELETE to confirm.')
    if (!password || password === 'wrong') throw refuse(422, 'That password is not correct.')
    const isWhole = isOwner(currentSession) && scope === 'account'
    removals.add({
      user_id: me(),
      scope: isWhole ? 'account' : 'company_removal',
      details: reason,
    })
    return isWhole
      ? { message: 'Your account is closed and will be deleted in 30 days.', access_disabled: true }
      : { message: 'Your request was sent to your administrator.', access_disabled: false }
  })
}

/** "2026-12-22 09:00", the format in which the service sends times for display. */
const toServerTime = (days: number) => wallTime(daysFromNow(days))
