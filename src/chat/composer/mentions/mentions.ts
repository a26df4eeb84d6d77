import { RequestError } from '../../../lib/http.ts'
import { loadTeamMembers, type Person } from '../../../lib/people.ts'
import { normalizeForSearch } from '../../../lib/text.ts'

/**
 * Loads the people who can be mentioned. Returns an empty list if the service responds with an
 * error. Rejects if there is no response, so that the next mention tries again.
 */
export async function loadMentionableUsers(signal: AbortSignal): Promise<readonly Person[]> {
  try {
    return await loadTeamMembers(signal)
  } catch (error) {
    if (error instanceof RequestError && error.kind === 'http') return []
    throw error
  }
}

/** Returns the text after the "@" if the draft ends in a mention, otherwise null. */
export function getMentionQuery(draft: string): string | null {
  const at = draft.lastIndexOf('@')
  if (at < 0) return null
  const match = /^(?:^|\s)@([\p{L}\p{N}_.-]*)$/u.exec(draft.slice(Math.max(0, at - 1)))
  return match?.[1] ?? null
}

export function findMatchingUsers(users: readonly Person[], query: string): Person[] {
  const normalizedQuery = normalizeForSearch(query)
  const matchesMentionQuery = ({ name, preferred_name, handle }: Person) =>
    [name, preferred_name, handle].some(
      (text) => text && normalizeForSearch(text).includes(normalizedQuery),
    )
  return users.filter(matchesMentionQuery).slice(0, 8)
}

export const completeMentionInDraft = (draft: string, { handle }: Person): string =>
  `${draft.slice(0, draft.lastIndexOf('@'))}@${handle} `
