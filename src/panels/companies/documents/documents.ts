import { createClient } from '../../../lib/http.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { askCompanies } from '../company.ts'
import type { Clause, GeneratedDocument, LineItem, OpenDocument, Recipient } from './records.ts'

export type { GeneratedDocument }

/** The client of all that belongs to a company's documents. */
export const askDocuments = createClient({
  errors: ['error', 'message'],
  fallback: (status) => `Request failed (${status})`,
})

/** Makes something new. */
export const create = createOnce(askDocuments)

/** The latest ones first. */
export async function loadGeneratedDocuments(
  companyId: number,
  limit?: number,
  signal?: AbortSignal,
  fallback = 'Could not load recent documents',
): Promise<GeneratedDocument[]> {
  const { documents } = await askCompanies<{ documents?: GeneratedDocument[] }>(
    path`/api/companies/${companyId}/generated-documents`,
    { query: { limit }, errors: ['error'], fallback, signal },
  )
  return documents ?? []
}

const hasBlocks = ({ document }: Record<string, unknown>): boolean =>
  Array.isArray((document as Partial<OpenDocument> | undefined)?.editor?.blocks)

export async function loadDocument(
  companyId: number,
  id: number,
  signal?: AbortSignal,
): Promise<OpenDocument> {
  const { document } = await askDocuments<{ document: OpenDocument }>(
    path`/api/companies/${companyId}/generated-documents/${id}`,
    { errors: ['error'], fallback: 'Could not open this document.', signal },
  )
  if (!hasBlocks({ document }))
    throw new Error('This document could not be prepared for structured editing.')
  return document
}

export async function saveDocument(
  companyId: number,
  id: number,
  json: Partial<OpenDocument>,
): Promise<OpenDocument> {
  const { document } = await askDocuments<{ document: OpenDocument }>(
    path`/api/companies/${companyId}/generated-documents/${id}`,
    { method: 'PATCH', json, fallback: 'Could not save this document.', accept: hasBlocks },
  )
  return document
}

export const deleteDocument = (companyId: number, id: number) =>
  askDocuments(path`/api/companies/${companyId}/generated-documents/${id}`, {
    method: 'DELETE',
    fallback: 'Could not delete this document.',
  })

export interface Pricebook {
  products: LineItem[]
  services: LineItem[]
}

export async function loadPricebook(companyId: number, signal?: AbortSignal): Promise<Pricebook> {
  const { products, services } = await askDocuments<Partial<Pricebook>>(
    path`/api/companies/${companyId}/document-pricebook`,
    { fallback: 'Could not load your price book.', signal },
  )
  return { products: products ?? [], services: services ?? [] }
}

/** Somebody a document may be for. */
export interface KnownPerson extends Partial<Recipient> {
  id?: number
}

export interface FillSources {
  contacts: KnownPerson[]
  users: KnownPerson[]
}

export async function loadFillSources(
  companyId: number,
  signal?: AbortSignal,
): Promise<FillSources> {
  const { contacts, users } = await askDocuments<Partial<FillSources>>(
    path`/api/companies/${companyId}/document-fill-sources`,
    { fallback: 'Could not load your contacts.', signal },
  )
  return { contacts: contacts ?? [], users: users ?? [] }
}

export interface CrmMatches {
  contacts: KnownPerson[]
  /** The connected system that has answered. */
  provider?: string | null
}

export async function searchCrm(
  companyId: number,
  q: string,
  signal?: AbortSignal,
): Promise<CrmMatches> {
  const { contacts, provider } = await askDocuments<Partial<CrmMatches>>(
    path`/api/companies/${companyId}/crm-contacts`,
    { query: { q }, fallback: 'Could not search CRM contacts.', signal },
  )
  return { contacts: contacts ?? [], provider: provider ?? null }
}

export async function loadClauses(
  companyId: number,
  docType?: string,
  signal?: AbortSignal,
): Promise<Clause[]> {
  const { clauses } = await askDocuments<{ clauses?: Clause[] }>(
    path`/api/companies/${companyId}/document-clauses`,
    { query: { doc_type: docType }, fallback: 'Could not load clauses.', signal },
  )
  return clauses ?? []
}
