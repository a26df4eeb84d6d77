import { RequestError } from '../../../lib/http.ts'
import { loadPeople, type Person } from '../../../lib/people.ts'
import { forSearch } from '../../../lib/text.ts'

/** Returns an empty list if the service responds with an error. Rejects if there is no response. */
export async function loadMentionUsers(signal: AbortSignal): Promise<readonly Person[]> {
  try {
    return await loadPeople(signal)
  } catch (error) {
    if (error instanceof RequestError && error.kind === 'http') return []
    throw error
  }
}

/** Returns the text after the "@" if the draft ends in a mention, otherwise null. */
export function mentionQuery(draft: string): string | null {
  const at = draft.lastIndexOf('@')
  if (at < 0) return null
  const tail = /^(?:^|\s)@([\p{L}\p{N}_.-]*)$/u.exec(draft.slice(Math.max(0, at - 1)))
  return tail?.[1] ?? null
}

export function matchUsers(users: readonly Person[], query: string): Person[] {
  const wanted = forSearch(query)
  const isLike = ({ name, preferred_name, handle }: Person) =>
    [name, preferred_name, handle].some((text) => text && forSearch(text).includes(wanted))
  return users.filter(isLike).slice(0, 8)
}

export const insertMention = (draft: string, { handle }: Person): string =>
  `${draft.slice(0, draft.lastIndexOf('@'))}@${handle} `
