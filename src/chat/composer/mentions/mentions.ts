import { createClient, RequestError } from '../../../lib/http.ts'

/** Somebody of the team who can be addressed in a message. */
export interface TeamMentionUser {
  id: number
  name: string
  preferred_name?: string | null
  handle: string
}

const request = createClient({ fallback: 'The team could not be loaded.' })

/** Nobody when the service refuses; rejects when it can't be asked. */
export async function loadMentionUsers(signal: AbortSignal): Promise<TeamMentionUser[]> {
  try {
    const { users } = await request('/api/team/mention-users', { signal })
    return Array.isArray(users) ? (users as TeamMentionUser[]) : []
  } catch (error) {
    if (error instanceof RequestError && error.kind === 'http') return []
    throw error
  }
}

/** What follows the "@" with which the draft ends; null when it doesn't end in a mention. */
export function mentionQuery(draft: string): string | null {
  const at = draft.lastIndexOf('@')
  if (at < 0) return null
  const tail = /^(?:^|\s)@([\p{L}\p{N}_.-]*)$/u.exec(draft.slice(Math.max(0, at - 1)))
  return tail?.[1] ?? null
}

export function matchUsers(users: readonly TeamMentionUser[], query: string): TeamMentionUser[] {
  const wanted = query.toLowerCase()
  const isLike = ({ name, preferred_name, handle }: TeamMentionUser) =>
    [name, preferred_name, handle].some((text) => text?.toLowerCase().includes(wanted))
  return users.filter(isLike).slice(0, 8)
}

export const insertMention = (draft: string, { handle }: TeamMentionUser): string =>
  `${draft.slice(0, draft.lastIndexOf('@'))}@${handle} `
