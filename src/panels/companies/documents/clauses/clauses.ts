import { flag, list, number, record, text, textId } from '../../../../lib/read.ts'
import { path } from '../../../../lib/urls.ts'
import { askDocuments, create, loadClauses } from '../documents.ts'
import { readClause, type Clause } from '../records.ts'

export type ClauseFields = Pick<
  Clause,
  'title' | 'body' | 'category' | 'doc_type' | 'jurisdiction'
> & {
  /** None for a new one. */
  id?: number
}

export const newClause = (doc_type: 'any' | 'all'): ClauseFields => ({
  title: '',
  body: '',
  doc_type,
  category: 'general',
  jurisdiction: null,
})

/** The whole library, as each change answers it. */
const readLibrary = record({
  clauses: (value: unknown) => (Array.isArray(value) ? list(readClause)(value) : undefined),
  created: number,
})

const rootOf = (companyId: number) => path`/api/companies/${companyId}/document-clauses`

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
  const options = { read: readLibrary, fallback: 'Could not save this clause.' }
  const { clauses } = id
    ? await askDocuments(`${rootOf(companyId)}/${id}`, { method: 'PUT', json, ...options })
    : await create(rootOf(companyId), { json, ...options })
  return clauses
}

export async function removeClause(companyId: number, id: number): Promise<Clause[]> {
  const { clauses } = await askDocuments(`${rootOf(companyId)}/${id}`, {
    method: 'DELETE',
    fallback: 'Could not delete this clause.',
  })
  // One that was gone already has no answer.
  return Array.isArray(clauses) ? list(readClause)(clauses) : loadClauses(companyId)
}

export async function loadStandards(companyId: number, signal?: AbortSignal) {
  const { standards } = await askDocuments(
    path`/api/companies/${companyId}/document-review-standards`,
    {
      /** Policies of the company that can become clauses. */
      read: record({
        standards: list(record({ key: textId, label: text, text, in_library: flag })),
      }),
      signal,
    },
  )
  return standards
}

/** Without keys, all that aren't there yet. */
export const importPolicies = (companyId: number, keys?: string[]) =>
  askDocuments(`${rootOf(companyId)}/import-policies`, {
    method: 'POST',
    read: readLibrary,
    ...(keys && { json: { keys } }),
  })
