import { createClient } from '../../../../lib/http.ts'

const request = createClient({ base: '/api/files', fallback: 'The code was not saved.' })

interface Code {
  content: string
  language: string
  /** Names the file when the code has too few words for it; else its language does. */
  title?: string | undefined
}

/** Saves code to the user's files; true once it is there. */
export async function saveCode({ content, language, title }: Code): Promise<boolean> {
  const json = {
    content,
    language: language || 'plaintext',
    title: wordsOf(content) || title || language || 'code',
  }
  try {
    await request('/save-content', { method: 'POST', json, read: 'response' })
    return true
  } catch {
    return false
  }
}

/** The first words of the code; a single one says too little. */
function wordsOf(code: string): string {
  const lines = code.split('\n').filter((line) => line.trim())
  const beginning = lines.slice(0, 5).join(' ')
  const words = beginning.match(/[a-z]{2,}/gi) ?? []
  return words.length < 2 ? '' : words.slice(0, 8).join(' ').slice(0, 60)
}
