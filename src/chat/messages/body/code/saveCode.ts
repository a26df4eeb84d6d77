import { createClient } from '../../../../lib/http.ts'

const request = createClient({ base: '/api/files', fallback: 'The code was not saved.' })

interface Code {
  content: string
  language: string
  /** Names the file when the code has too few words for it. */
  title: string
}

/** Saves code to the user's files; true once it is there. */
export async function saveCode({ content, language, title }: Code): Promise<boolean> {
  const json = { content, language: language || 'plaintext', title: titleOf(content) ?? title }
  try {
    await request('/save-content', { method: 'POST', json, read: 'response' })
    return true
  } catch {
    return false
  }
}

/** The first words of the code. */
function titleOf(code: string): string | null {
  const beginning = code.split('\n').filter((line) => line.trim())
  const words =
    beginning
      .slice(0, 5)
      .join(' ')
      .match(/[a-z]{2,}/gi) ?? []
  return words.length < 2 ? null : words.slice(0, 8).join(' ').slice(0, 60)
}
