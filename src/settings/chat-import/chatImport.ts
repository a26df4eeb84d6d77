import { createHttpClient, RequestError } from '../../lib/http.ts'
import { createUuid } from '../../lib/ids.ts'
import { flag, list, number, oneOf, type Read, object, text } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'

/** A conversation in an export from another AI assistant. */
const readThread = object({
  /**
   * Number of the conversation within the export, starting at 0. The import request refers to it, so
   * conversations without a number are left out of the list.
   */
  index: (value: unknown) => (Number.isInteger(value) ? number(value) : undefined),
  title: text,
  message_count: number,
  created_at: text,
  already_imported: flag,
})

export type ImportableThread = Read<typeof readThread>

const readExport = object({
  source: oneOf('other', 'chatgpt', 'claude', 'gemini', 'deepseek'),
  threads: list(readThread),
})

export type ChatExport = Read<typeof readExport>

export const CHAT_EXPORT_SOURCES = {
  chatgpt: { label: 'ChatGPT Export Detected', emoji: '🤖' },
  claude: { label: 'Claude Export Detected', emoji: '🟠' },
  gemini: { label: 'Gemini Export Detected', emoji: '💎' },
  deepseek: { label: 'DeepSeek Export Detected', emoji: '🔵' },
  other: { label: 'Chat Export Detected', emoji: '📄' },
} as const

export const EXPORT_STEPS = [
  { platform: 'ChatGPT', steps: 'Settings → Data Controls → Export', format: 'ZIP' },
  { platform: 'Claude', steps: 'Account → Settings → Privacy → Export Data', format: 'JSON' },
  { platform: 'Gemini', steps: 'Google Takeout → Gemini', format: 'ZIP' },
  { platform: 'DeepSeek', steps: 'Settings → Data → Export', format: 'JSON' },
] as const

const TOO_LARGE =
  'The web server rejected this export before Quorvin could read it. Ask an administrator to raise the request-body limit or upload a conversations-only ZIP.'

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: (status) => (status === 413 ? TOO_LARGE : 'Failed to parse file.'),
})
const idempotentRequest = createIdempotentClient(request)
/** Random id for the export that was uploaded last. It is only used to recognize retries. */
let exportId = ''

/**
 * Uploads an export and returns its conversations. The service stores the export, so that importing
 * doesn't require another upload.
 */
export async function uploadChatExport(file: File, signal: AbortSignal): Promise<ChatExport> {
  exportId = createUuid()
  const form = new FormData()
  form.append('file', file)
  return runImportStep('Upload', () =>
    request('/api/chat/import/preview', { method: 'POST', form, signal, read: readExport }),
  )
}

/** Imports the selected conversations. Returns the service's message about the result. */
export async function importThreads(
  selectedIndexes: readonly number[],
  extractMemories: boolean,
): Promise<string> {
  const { message } = await runImportStep('Import', () =>
    idempotentRequest.create('/api/chat/import', {
      json: { selected: selectedIndexes, extract_memories: extractMemories },
      // `identity` is used to recognize retries. It includes the ID of the export, because each
      // export numbers its conversations from 0.
      identity: [exportId, selectedIndexes, extractMemories],
      read: object({ message: text }),
      fallbackMessage: 'Import failed.',
    }),
  )
  return message || 'Import complete!'
}

/**
 * Runs one step of the import. If there is no response, the error message says which step has
 * failed.
 */
async function runImportStep<Answer>(
  stepName: string,
  work: () => Promise<Answer>,
): Promise<Answer> {
  try {
    return await work()
  } catch (failure) {
    const isLost = failure instanceof RequestError && ['network', 'timeout'].includes(failure.kind)
    throw isLost ? new Error(`${stepName} failed: ${failure.message}`) : failure
  }
}
