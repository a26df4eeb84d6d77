import { patchLatestRecord } from '../../../../kit/data/index.ts'
import { RequestError } from '../../../../lib/http.ts'
import { flag, list, number, object, text, textId } from '../../../../lib/read.ts'
import { path } from '../../../../lib/urls.ts'
import { requestDocuments, loadDocumentClauses, idempotentRequest } from '../documents.ts'
import { readClause, type Clause } from '../records.ts'

export type ClauseFields = Pick<
  Clause,
  'title' | 'body' | 'category' | 'doc_type' | 'jurisdiction'
> & {
  /** Id of the clause. Undefined for a new one. */
  id?: number
}

/**
 * Returns the initial values of a new clause. The document types `any` and `all` both mean that the
 * clause fits every document.
 */
export const createBlankClause = (doc_type: 'any' | 'all'): ClauseFields => ({
  title: '',
  body: '',
  doc_type,
  category: 'general',
  jurisdiction: null,
})

/**
 * Reads the clause library. The service returns the whole library after every change to a clause.
 */
const readLibrary = object({
  // If the list is missing, reject the response. Otherwise, the library would look empty.
  clauses: (value: unknown) => (Array.isArray(value) ? list(readClause)(value) : undefined),
  created: number,
})

const getClausesUrl = (companyId: number) => path`/api/companies/${companyId}/document-clauses`

const getClauseRequestOptions = ({
  title,
  body,
  category,
  doc_type,
  jurisdiction,
}: ClauseFields) => ({
  json: { title, body, category, doc_type: doc_type || 'any', jurisdiction: jurisdiction || null },
  read: readLibrary,
  fallbackMessage: 'Could not save this clause.',
})

export async function addClause(companyId: number, clause: ClauseFields): Promise<Clause[]> {
  const { clauses } = await idempotentRequest.create(
    getClausesUrl(companyId),
    getClauseRequestOptions(clause),
  )
  return clauses
}

export function changeClause(
  companyId: number,
  id: number,
  changes: Partial<ClauseFields>,
): Promise<Clause[]> {
  const loadLatestClause = async () => {
    const latestClauses = await loadDocumentClauses(companyId)
    const latestClause = latestClauses.find((clause) => clause.id === id)
    if (!latestClause) throw new RequestError('This clause no longer exists.', 'http', 404)
    return latestClause
  }
  const saveWholeClause = async (clause: ClauseFields) => {
    const { clauses } = await requestDocuments(`${getClausesUrl(companyId)}/${id}`, {
      method: 'PUT',
      ...getClauseRequestOptions(clause),
    })
    return clauses
  }
  return patchLatestRecord({ loadLatest: loadLatestClause, changes, save: saveWholeClause })
}

export const removeClause = (companyId: number, id: number) =>
  requestDocuments(`${getClausesUrl(companyId)}/${id}`, {
    method: 'DELETE',
    fallbackMessage: 'Could not delete this clause.',
  })

/** Loads the company policies that can be imported as clauses. */
export async function loadImportableCompanyPolicies(companyId: number, signal?: AbortSignal) {
  const { standards } = await requestDocuments(
    path`/api/companies/${companyId}/document-review-standards`,
    {
      read: object({
        standards: list(object({ key: textId, label: text, text, in_library: flag })),
      }),
      signal,
    },
  )
  return standards
}

/**
 * Imports company policies as clauses. Without `policyKeys`, imports all policies that aren't in
 * the library yet.
 */
export const importClausesFromPolicies = (companyId: number, policyKeys?: string[]) =>
  requestDocuments(`${getClausesUrl(companyId)}/import-policies`, {
    method: 'POST',
    read: readLibrary,
    ...(policyKeys && { json: { keys: policyKeys } }),
  })
