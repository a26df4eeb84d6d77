import { useLoad } from '../../kit/data/index.ts'
import { createClient } from '../../lib/http.ts'
import { readWithin } from '../../lib/readWithin.ts'
import { formatBytes } from '../../lib/text.ts'
import { useUploadPolicy } from '../upload/useUploadPolicy.ts'
import { readLetters } from './readLetters.ts'
import { downloadAddress, type ViewedFile } from './viewedFile.ts'

const request = createClient({ errors: [], fallback: (status) => `HTTP ${status}` })

/** Limits and error messages for previews, depending on the type of file. */
const KINDS = {
  text: {
    noPolicy: 'Preview policy is unavailable. Download to view the file.',
    name: 'file',
    limit: 'inline text preview limit',
    instead: 'Download to view the full contents.',
    read: readLetters,
  },
  pdf: {
    noPolicy: 'Preview policy is unavailable. Download to view the PDF.',
    name: 'PDF',
    limit: 'inline PDF preview limit',
    instead: 'Download to view.',
    // Some PDFs are served with a generic MIME type.
    read: async (file: Blob) => new Blob([file], { type: 'application/pdf' }),
  },
}

type Content = { text: string; pdf: Blob }

/** Loads the content of a file, unless it is too large for a preview. */
export function useFileContent<Kind extends keyof Content>(file: ViewedFile, kind: Kind) {
  const words = KINDS[kind]
  const { policy, loading, error } = useUploadPolicy()
  const limit = policy?.preview[`max_${kind}_bytes`] ?? Infinity
  const isKnownTooLarge = file.size > limit
  const content = useLoad(
    ['file-content', kind, file.id, limit],
    async (signal) => {
      const response = await request(downloadAddress(file), { read: 'response', signal })
      // The size in the file's record can be missing or wrong.
      const bytes = await readWithin(limit, response)
      return bytes && ((await words.read(bytes)) as Content[Kind])
    },
    { when: policy !== null && !isKnownTooLarge },
  )

  function findProblem(): string | null {
    if (!policy) return loading ? null : error || words.noPolicy
    if (isKnownTooLarge || content.data === null) {
      const size = isKnownTooLarge ? formatBytes(file.size) : 'too large'
      const label = policy.preview[`max_${kind}_label`] || formatBytes(limit)
      return `This ${words.name} is ${size} — the ${words.limit} is ${label}. ${words.instead}`
    }
    const failed = content.data === undefined && content.error
    return failed ? `Couldn't load preview: ${failed}` : null
  }
  return {
    /** Undefined while loading, and if there is a problem. */
    content: content.data ?? undefined,
    problem: findProblem(),
    /** Only set if another try may help. */
    retry: content.error ? () => void content.reload() : undefined,
  }
}
