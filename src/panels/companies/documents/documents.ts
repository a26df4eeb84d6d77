import { createHttpClient } from '../../../lib/http.ts'
import { anyId, list, optional, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { requestCompanies } from '../companyRequests.ts'
import {
  readClause,
  readGeneratedDocument,
  readLineItem,
  readOpenDocument,
  type GeneratedDocument,
  type OpenDocument,
} from './records.ts'

export type { GeneratedDocument }

/** Sends most requests about a company's documents. */
export const requestDocuments = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: (status) => `Request failed (${status})`,
})

/**
 * Sends requests that create a document, template or clause. A retry after a lost response doesn't
 * create it twice.
 */
export const idempotentRequest = createIdempotentClient(requestDocuments)

/** Loads the documents that were generated for customers, newest first. */
export async function loadGeneratedDocuments(
  companyId: number,
  limit?: number,
  signal?: AbortSignal,
  fallbackMessage = 'Could not load recent documents',
): Promise<GeneratedDocument[]> {
  const { documents } = await requestCompanies(
    path`/api/companies/${companyId}/generated-documents`,
    {
      query: { limit },
      errorMessageSources: ['error'],
      fallbackMessage,
      read: object({ documents: list(readGeneratedDocument) }),
      signal,
    },
  )
  return documents
}

const readDocumentResponse = object({ document: readOpenDocument })

export async function loadDocument(
  companyId: number,
  documentId: number,
  signal?: AbortSignal,
): Promise<OpenDocument> {
  const { document } = await requestDocuments(
    path`/api/companies/${companyId}/generated-documents/${documentId}`,
    {
      errorMessageSources: ['error'],
      fallbackMessage: 'Could not open this document.',
      unreadable: 'This document could not be prepared for structured editing.',
      read: readDocumentResponse,
      signal,
    },
  )
  return document
}

export async function saveDocument(
  companyId: number,
  documentId: number,
  json: object,
): Promise<OpenDocument> {
  const { document } = await requestDocuments(
    path`/api/companies/${companyId}/generated-documents/${documentId}`,
    {
      method: 'PATCH',
      json,
      fallbackMessage: 'Could not save this document.',
      read: readDocumentResponse,
    },
  )
  return document
}

export const deleteDocument = (companyId: number, documentId: number) =>
  requestDocuments(path`/api/companies/${companyId}/generated-documents/${documentId}`, {
    method: 'DELETE',
    fallbackMessage: 'Could not delete this document.',
  })

export const loadPricebook = (companyId: number, signal?: AbortSignal) =>
  requestDocuments(path`/api/companies/${companyId}/document-pricebook`, {
    fallbackMessage: 'Could not load your price book.',
    read: object({ products: list(readLineItem), services: list(readLineItem) }),
    signal,
  })

const readPerson = object({ id: optional(anyId), name: text, address: text, email: text })

/** A contact, user or CRM entry that can be the recipient of a document. */
export type RecipientOption = Read<typeof readPerson>

/** Loads the people with whose details the recipient of a document can be filled in. */
export const loadFillSources = (companyId: number, signal?: AbortSignal) =>
  requestDocuments(path`/api/companies/${companyId}/document-fill-sources`, {
    fallbackMessage: 'Could not load your contacts.',
    read: object({ contacts: list(readPerson), users: list(readPerson) }),
    signal,
  })

export const searchCrmContacts = (companyId: number, searchText: string, signal?: AbortSignal) =>
  requestDocuments(path`/api/companies/${companyId}/crm-contacts`, {
    query: { q: searchText },
    fallbackMessage: 'Could not search CRM contacts.',
    /** `provider` is the name of the CRM that was searched. */
    read: object({ contacts: list(readPerson), provider: text }),
    signal,
  })

export async function loadDocumentClauses(
  companyId: number,
  docType?: string,
  signal?: AbortSignal,
) {
  const { clauses } = await requestDocuments(path`/api/companies/${companyId}/document-clauses`, {
    query: { doc_type: docType },
    fallbackMessage: 'Could not load clauses.',
    read: object({ clauses: list(readClause) }),
    signal,
  })
  return clauses
}
