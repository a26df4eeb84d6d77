import { useLoad } from '../../kit/data/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import { readBodyWithinLimit } from '../../lib/readBodyWithinLimit.ts'
import { formatBytes } from '../../lib/text.ts'
import { useUploadPolicy } from '../upload/useUploadPolicy.ts'
import { decodeTextFile } from './decodeTextFile.ts'
import { getFileDownloadUrl, type ViewedFile } from './viewedFile.ts'

const request = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: (status) => `HTTP ${status}`,
})

/** Limits and error messages for previews, depending on the type of file. */
const KINDS = {
  text: {
    noPolicy: 'Preview policy is unavailable. Download to view the file.',
    describeTooLargeFile: (size: string, limit: string) =>
      `This file is ${size} — the inline text preview limit is ${limit}. Download to view the full contents.`,
    read: decodeTextFile,
  },
  pdf: {
    noPolicy: 'Preview policy is unavailable. Download to view the PDF.',
    describeTooLargeFile: (size: string, limit: string) =>
      `This PDF is ${size} — the inline PDF preview limit is ${limit}. Download to view.`,
    // Set the MIME type, because some PDFs are served with a generic one.
    read: async (file: Blob) => new Blob([file], { type: 'application/pdf' }),
  },
}

type Content = { text: string; pdf: Blob }

/** Loads the content of a file, unless it is too large for a preview. */
export function useFileContent<Kind extends keyof Content>(file: ViewedFile, kind: Kind) {
  const kindOptions = KINDS[kind]
  const { policy, loading, error } = useUploadPolicy()
  const limit = policy?.preview[`max_${kind}_bytes`] ?? Infinity
  const isKnownTooLarge = file.size > limit
  const content = useLoad(
    ['file-content', kind, file.id, limit],
    async (signal) => {
      const response = await request(getFileDownloadUrl(file), { read: 'response', signal })
      // Check the size again while downloading, because the size in the file's record can be
      // missing or wrong. If the file is too large, the content is null.
      const bytes = await readBodyWithinLimit(limit, response)
      return bytes && ((await kindOptions.read(bytes)) as Content[Kind])
    },
    { enabled: policy !== null && !isKnownTooLarge },
  )

  const isTooLarge = isKnownTooLarge || content.data === null

  function getPreviewProblem(): string | null {
    if (!policy) return loading ? null : error || kindOptions.noPolicy
    if (isTooLarge) {
      const size = isKnownTooLarge ? formatBytes(file.size) : 'too large'
      const limitLabel = policy.preview[`max_${kind}_label`] || formatBytes(limit)
      return kindOptions.describeTooLargeFile(size, limitLabel)
    }
    const loadError = content.data === undefined && content.error
    return loadError ? `Couldn't load preview: ${loadError}` : null
  }
  return {
    /** Content of the file. Undefined while it is loading, and if it can't be shown. */
    content: content.data ?? undefined,
    problem: getPreviewProblem(),
    /**
     * Loads the content again. Undefined if that wouldn't help, for example because the file is too
     * large.
     */
    retry: content.error ? () => void content.reload() : undefined,
  }
}
