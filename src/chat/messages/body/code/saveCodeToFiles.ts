import { createHttpClient, getDefaultErrorMessageOptions } from '../../../../lib/http.ts'
import { createIdempotentClient } from '../../../../lib/retryIds.ts'

const idempotentRequest = createIdempotentClient(
  createHttpClient({
    base: '/api/files',
    errorMessageSources: [],
    ...getDefaultErrorMessageOptions('The code was not saved.'),
  }),
)

interface Code {
  content: string
  language: string
  /**
   * Title that is used for the file name if the code has too few words. Defaults to the language.
   */
  title?: string | undefined
}

/** Saves code to the user's files. */
export async function saveCodeToFiles({ content, language, title }: Code): Promise<void> {
  const json = {
    content,
    language: language || 'plaintext',
    title: getFirstWords(content) || title || language || 'code',
  }
  await idempotentRequest.create('/save-content', { json })
}

/**
 * Returns the first words of the code as a file name, or an empty string if there are fewer than
 * two.
 */
function getFirstWords(code: string): string {
  const lines = code.split('\n').filter((line) => line.trim())
  const beginning = lines.slice(0, 5).join(' ')
  const words = beginning.match(/[a-z]{2,}/gi) ?? []
  return words.length < 2 ? '' : words.slice(0, 8).join(' ').slice(0, 60)
}
