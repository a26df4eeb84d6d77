import { createHttpClient } from '../../lib/http.ts'
import { flag, object, text as readText } from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `HTTP ${status}`,
})

/** Client for changes that only count as saved if the response contains `success: true`. */
const requestChange = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'The change was not saved.',
  isSuccess: ({ success }) => success === true,
})

/** The two texts of a file that the user can edit. */
export type FileText = 'title' | 'description'

/** Saves the title or description of a file. Returns the text as the service has stored it. */
export async function saveFileTitleOrDescription(
  id: number,
  field: FileText,
  text: string,
): Promise<string> {
  const saved = await requestChange(path`/api/files/${id}/${field}`, {
    read: object({ title: readText, description: readText }),
    method: 'PUT',
    json: { [field]: text.trim() },
    fallbackMessage: `Failed to update ${field}`,
    unreachable: `Failed to update ${field}`,
  })
  return saved[field]
}

/** Archives or unarchives a file. Returns whether it is archived now. */
export async function setFileArchived(id: number, archived: boolean): Promise<boolean> {
  const response = await requestChange(path`/api/files/${id}/archive`, {
    read: object({ archived: flag }),
    method: 'PUT',
    json: { archived },
    fallbackMessage: 'Could not update the archive.',
  })
  return response.archived
}

/** Makes the service process a document again. */
export const reindexFile = (id: number) =>
  request(path`/api/files/${id}/reindex`, { method: 'POST' })

export const shareFileToProject = (projectId: number, fileId: number) =>
  request(path`/api/projects/${projectId}/files`, { method: 'POST', json: { file_id: fileId } })
