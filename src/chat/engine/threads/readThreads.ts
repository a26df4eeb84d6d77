import { flag, id, list, optional, number, object, text, withDefault } from '../../../lib/read.ts'

const THREAD_FIELDS = {
  id,
  title: text,
  updated_at: text,
  user_id: optional(id),
  folder_id: optional(id),
  project_id: optional(id),
  source: text,
  owner_name: text,
  has_collaborators: flag,
  is_shared: flag,
  is_owner: withDefault(flag, true),
  share_kind: text,
}

const readThread = object(THREAD_FIELDS)

const readSearchResult = object({
  ...THREAD_FIELDS,
  is_current_thread: flag,
  search_match_type: text,
  search_excerpt: text,
  search_missing_terms: list(text),
})

export const readFolder = object({ id, folder_name: text, thread_count: number })

export const readProject = object({
  id,
  project_name: text,
  company_name: text,
  type: text,
  tech_type: text,
  status: text,
  due_date: text,
  description: text,
  jira_link: text,
  git_repo: text,
  google_doc: text,
  thread_count: number,
})

const readMember = object({ id, preferred_name: text, name: text, project_role: text })

export const readThreads = list(readThread)
export const readSearchResults = list(readSearchResult)
export const readMembers = list(readMember)

/** Returns the result of `readFolder` or `readProject`, which is undefined for invalid records. */
export function getRecordOrThrow<Value>(value: Value | undefined): Value {
  if (value) return value
  throw new Error('The service’s response was incomplete.')
}
