import type { ErrorMessageOptions } from '../../../../lib/requestErrorMessages.ts'
import {
  id,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../../../lib/read.ts'
import { path } from '../../../../lib/urls.ts'
import { requestDocuments, idempotentRequest } from '../documents.ts'
import {
  readOpenTemplate,
  readTemplate,
  type DocumentTemplate,
  type OpenTemplate,
  type Recipient,
} from '../records.ts'
import { getTemplateFingerprint } from './getTemplateFingerprint.ts'

const readList = object({
  templates: list(readTemplate),
  stats: optional(
    object({ total: optional(number), active: optional(number), draft: optional(number) }),
  ),
})

export type TemplateLibrary = Read<typeof readList>

/**
 * Reads the response after a template was changed. Fails if the response contains no template,
 * because the change isn't confirmed then.
 */
export const readTemplateResponse = object({ template: readOpenTemplate })

export const loadDocumentTemplates = (companyId: number, signal?: AbortSignal) =>
  requestDocuments(path`/api/companies/${companyId}/document-templates`, {
    fallbackMessage: 'Could not load your templates.',
    read: readList,
    signal,
  })

const getTemplateUrl = (companyId: number, id: number) =>
  path`/api/companies/${companyId}/document-templates/${id}`

export async function loadDocumentTemplate(
  companyId: number,
  id: number,
  signal?: AbortSignal,
): Promise<OpenTemplate> {
  const { template } = await requestDocuments(getTemplateUrl(companyId, id), {
    fallbackMessage: 'This template could not be opened.',
    read: readTemplateResponse,
    signal,
  })
  return template
}

export interface NewTemplate {
  doc_type: string
  mode: 'starter' | 'blank'
  name: string
}

export async function createDocumentTemplate(
  companyId: number,
  input: NewTemplate,
): Promise<OpenTemplate> {
  const { doc_type, mode } = input
  const name = input.name.trim()
  const { template } = await idempotentRequest.create(
    path`/api/companies/${companyId}/document-templates`,
    {
      json: { doc_type, mode, ...(name && { name }) },
      fallbackMessage: 'Could not create template.',
      read: readTemplateResponse,
    },
  )
  return template
}

/**
 * Returns functions that send changes of a document template to the service. Each of them returns
 * the updated template.
 */
export function createDocumentTemplateClient(companyId: number, id: number) {
  const root = getTemplateUrl(companyId, id)
  const sendTemplateRequest = async (
    subpath: string,
    method: 'GET' | 'POST' | 'PUT' | 'DELETE',
    json?: unknown,
    errorMessages?: Partial<ErrorMessageOptions>,
  ) => {
    const { template } = await requestDocuments(root + subpath, {
      method,
      read: readTemplateResponse,
      fallbackMessage: 'The change could not be confirmed. Please try again.',
      ...errorMessages,
      ...(json !== undefined && { json }),
    })
    return template
  }
  return {
    read: () => sendTemplateRequest('', 'GET'),
    update: (field: Partial<DocumentTemplate>) => sendTemplateRequest('', 'POST', field),
    changeBlock: (block: number, json: object, errorMessages: Partial<ErrorMessageOptions>) =>
      sendTemplateRequest(path`/blocks/${block}`, 'PUT', json, errorMessages),
    removeBlock: (block: number) => sendTemplateRequest(path`/blocks/${block}`, 'DELETE'),
    reorder: (order: number[]) => sendTemplateRequest('/reorder', 'POST', { order }),
    async addBlock(json: object) {
      return (
        await idempotentRequest.create(`${root}/blocks`, { json, read: readTemplateResponse })
      ).template
    },
    remove: () =>
      requestDocuments(root, {
        method: 'DELETE',
        fallbackMessage: 'Could not delete this template.',
      }),
  }
}

export async function loadTemplatePreview(
  companyId: number,
  id: number,
  { name, address, email }: Recipient,
  signal?: AbortSignal,
): Promise<string> {
  const { html } = await requestDocuments(`${getTemplateUrl(companyId, id)}/preview`, {
    method: 'POST',
    json: {
      client_name: name || 'Sample client',
      client_address: address,
      ...(email && { client_email: email }),
    },
    fallbackMessage: 'Could not prepare the preview.',
    read: object({ html: textId }),
    signal,
  })
  return html
}

const readCreatedDocument = object({ id: optional(id), name: text, html: text })

export type CreatedDocument = Read<typeof readCreatedDocument>

/**
 * Generates a document for one customer. With a `tier`, it only shows this price tier, such as
 * "good".
 */
export const generateDocument = (
  companyId: number,
  template: OpenTemplate,
  { name, address, email }: Recipient,
  tier: string | null,
) => {
  const json = { client_name: name, client_address: address, client_email: email, tier }
  return idempotentRequest.create(`${getTemplateUrl(companyId, template.id)}/generate`, {
    json,
    // If the template has changed since a failed attempt, this is a new request.
    identity: [json, getTemplateFingerprint(template)],
    isSuccess: (body) => body['id'] || body['html'],
    read: readCreatedDocument,
    fallbackMessage: 'The document could not be created.',
  })
}
