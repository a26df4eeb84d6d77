import {
  getUploadPolicy,
  shouldUploadFilesBeforeRequest,
  uploadChatFiles,
  validateUploadFiles,
} from '../../../../files/index.ts'
import { isRequestOutcomeUnknown } from '../../../../lib/retryIds.ts'
import { path } from '../../../../lib/urls.ts'
import { idempotentRequest } from '../documents.ts'
import type { OpenTemplate } from '../records.ts'
import { IMPORT_KINDS } from '../vocabulary.ts'
import { readTemplateResponse } from './templates.ts'

/**
 * Ids of uploaded files, by their name, size and date. They are kept if the response to an import
 * was lost, so that a retry sends the same request and doesn't upload the file again. Any other
 * result clears all of them.
 */
const uploadedFileIds = new Map<string, number>()

/** Creates a template from a document: an uploaded file, or the id of a stored one. */
export async function createTemplateFromDocument(
  companyId: number,
  source: File | number,
): Promise<OpenTemplate> {
  const form = await createImportForm(source)
  try {
    const { template } = await idempotentRequest.create(
      path`/api/companies/${companyId}/document-templates/import`,
      {
        form,
        fallbackMessage: (status) => `Import failed (${status})`,
        read: readTemplateResponse,
      },
    )
    uploadedFileIds.clear()
    return template
  } catch (failure) {
    if (!isRequestOutcomeUnknown(failure)) uploadedFileIds.clear()
    throw failure
  }
}

/** Returns the form data for importing a document. Uploads the file first if it is required. */
async function createImportForm(source: File | number): Promise<FormData> {
  const form = new FormData()
  if (typeof source === 'number') {
    form.append('file_id', String(source))
    return form
  }
  const policy = await getUploadPolicy('company_documents').catch(() => null)
  const { accepted, errors } = validateUploadFiles([source], policy, [], IMPORT_KINDS)
  const [file] = accepted
  if (errors.length > 0 || !file)
    throw new Error(errors.join(' ') || 'That document cannot be imported.')
  if (policy && shouldUploadFilesBeforeRequest(policy))
    form.append('file_id', String(await uploadFileOnce(file)))
  else form.append('file', file)
  return form
}

async function uploadFileOnce(file: File): Promise<number> {
  const key = JSON.stringify([file.name, file.size, file.lastModified])
  const uploadedId = uploadedFileIds.get(key)
  if (uploadedId) return uploadedId
  const [stored] = await uploadChatFiles([file], { surface: 'company_documents' })
  if (!stored?.id)
    throw new Error('Quorvin saved the document but could not bind it to the importer.')
  uploadedFileIds.set(key, stored.id)
  return stored.id
}
