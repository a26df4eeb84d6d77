import { createHttpClient } from '../../../lib/http.ts'
import { id as readId, list, object, optional, text, type Read } from '../../../lib/read.ts'
import { getRequestIdHeader } from '../../../lib/retryIds.ts'
import { shortenText } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'

/** A saved version of a page. Each version is a stored file of its own. */
const readVersion = object({ id: readId, title: text, name: text, created_at: text })

export type PreviewVersion = Read<typeof readVersion>

/** Title under which a page is saved, and the conversation that the page belongs to. */
export interface PageOrigin {
  title: string
  threadId?: number | null | undefined
}

const requestVersions = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'Saved versions could not be loaded.',
})

/** Loads the saved versions of a page, the newest first. */
export async function loadPageVersions(fileId: number): Promise<PreviewVersion[]> {
  const url = path`/api/files/${fileId}/preview-revisions`
  const { versions } = await requestVersions(url, {
    read: object({ versions: optional(list(readVersion)) }),
  })
  if (!versions) throw new Error('Saved versions could not be loaded.')
  return versions
}

const download = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'That saved preview is no longer available.',
})

export const downloadPageHtml = (fileId: number): Promise<string> =>
  download(path`/api/files/${fileId}/download`, { read: 'text' })

const saveFile = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'The preview was not saved. Please try again.',
  isSuccess: ({ success, file_id }) => success === true && readId(file_id),
})

/** Saves a page to the user's files. Returns the ID of the new file. */
export async function savePageAsFile(
  html: string,
  { title, threadId }: PageOrigin,
  requestId: string,
): Promise<number> {
  const { file_id } = await saveFile('/api/files/save-content', {
    read: object({ file_id: readId }),
    method: 'POST',
    headers: getRequestIdHeader(`preview-save-${requestId}`),
    json: {
      content: html,
      language: 'html',
      title: shortenText(title, 100),
      thread_id: threadId || undefined,
    },
  })
  return file_id
}

const saveMockup = createHttpClient({
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not save to Web & App Mockups.',
})

/** Adds a page, which has to be a stored file, to the mockups in Creatives. */
export const saveFileAsMockup = (
  fileId: number,
  { title, threadId }: PageOrigin,
  requestId: string,
) =>
  saveMockup('/api/creatives/interactive', {
    method: 'POST',
    json: {
      client_request_id: requestId,
      document: { title: shortenText(title, 120) },
      thread_id: threadId || undefined,
      prototype_request: { action: 'import', file_id: fileId },
    },
  })
