import { path } from '../../../../lib/urls.ts'
import { askDocuments, create, loadClauses } from '../documents.ts'
import type { Clause } from '../records.ts'

export type ClauseFields = Partial<Clause>

export const newClause = (doc_type: 'any' | 'all'): ClauseFields => ({
  title: '',
  body: '',
  doc_type,
  category: 'general',
})

interface Answer {
  clauses: Clause[]
  created?: number
}

const hasClauses = ({ clauses }: Record<string, unknown>): boolean => Array.isArray(clauses)
const rootOf = (companyId: number) => path`/api/companies/${companyId}/document-clauses`

/** Answers the whole library, as each of these does. */
export async function saveClause(
  companyId: number,
  id: number | undefined,
  { title, body, category, doc_type, jurisdiction }: ClauseFields,
): Promise<Clause[]> {
  const json = {
    title,
    body,
    category,
    doc_type: doc_type || 'any',
    jurisdiction: jurisdiction || null,
  }
  const options = { accept: hasClauses, fallback: 'Could not save this clause.' }
  const { clauses } = id
    ? await askDocuments<Answer>(`${rootOf(companyId)}/${id}`, { method: 'PUT', json, ...options })
    : await create<Answer>(rootOf(companyId), { json, ...options })
  return clauses
}

export async function removeClause(companyId: number, id: number): Promise<Clause[]> {
  const { clauses } = await askDocuments<Partial<Answer>>(`${rootOf(companyId)}/${id}`, {
    method: 'DELETE',
    accept: hasClauses,
    fallback: 'Could not delete this clause.',
  })
  return clauses ?? loadClauses(companyId)
}

/** A policy of the company that can become a clause. */
export interface PolicyStandard {
  key: string
  label: string
  text: string
  in_library?: boolean | 0 | 1
}

export async function loadStandards(
  companyId: number,
  signal?: AbortSignal,
): Promise<PolicyStandard[]> {
  const { standards } = await askDocuments<{ standards?: PolicyStandard[] }>(
    path`/api/companies/${companyId}/document-review-standards`,
    { signal },
  )
  return standards ?? []
}

/** Without keys, all that aren't there yet. */
export const importPolicies = (companyId: number, keys?: string[]): Promise<Answer> =>
  askDocuments(`${rootOf(companyId)}/import-policies`, {
    method: 'POST',
    accept: hasClauses,
    ...(keys && { json: { keys } }),
  })
