import { path } from '../../../lib/urls.ts'
import { askCompanies } from '../company.ts'

/** A document that was made for a customer, as lists show it. */
export interface GeneratedDocument {
  id: number
  name: string
  doc_type: string
  status: string
  created_at: string
  generated_by_name?: string | null
}

/** The latest ones first. */
export async function loadGeneratedDocuments(
  companyId: number,
  limit?: number,
  signal?: AbortSignal,
): Promise<GeneratedDocument[]> {
  const { documents } = await askCompanies<{ documents?: GeneratedDocument[] }>(
    path`/api/companies/${companyId}/generated-documents`,
    {
      query: { limit },
      errors: ['error'],
      fallback: 'Could not load recent documents',
      signal,
    },
  )
  return documents ?? []
}
