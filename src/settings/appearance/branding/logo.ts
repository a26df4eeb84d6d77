import type { FileRecord } from '../../../files/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { object, text } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'

/** Image types that are allowed for a logo, with their file extensions. */
const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/svg+xml': 'svg',
  'image/webp': 'webp',
}
const MAX_BYTES = 2 * 1024 * 1024

export const LOGO_TYPES = Object.keys(EXTENSIONS).join(',')

/** The properties of a stored file that are needed to copy it as a logo. */
export type StoredImage = Pick<FileRecord, 'id' | 'mime' | 'size'>

const request = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'Upload failed',
})

/** Returns the URL of the new logo, or null if the response has none. */
export async function uploadLogo(logo: File): Promise<string | null> {
  const form = new FormData()
  form.append('logo', logo)
  const { logo_url: logoUrl } = await request('/api/account-settings/upload-logo', {
    method: 'POST',
    form,
    read: object({ logo_url: text }),
  })
  return logoUrl || null
}

/**
 * Downloads an image from Files as a new file, which can then be uploaded as the logo. The original
 * doesn't change.
 */
export async function downloadImageAsFile({ id, mime, size }: StoredImage): Promise<File> {
  const extension = Object.hasOwn(EXTENSIONS, mime) ? EXTENSIONS[mime] : undefined
  if (!extension || size > MAX_BYTES)
    throw new Error('Choose a PNG, JPG, SVG or WebP image up to 2MB.')
  const content = await request(path`/api/files/${id}/download`, {
    headers: { Accept: mime },
    read: 'blob',
    errorMessageSources: [],
    fallbackMessage:
      'This image could not be opened. It may have been removed or is no longer available to you.',
  })
  if (content.size === 0 || content.size > MAX_BYTES) throw new Error('Choose an image up to 2MB.')
  return new File([content], `logo.${extension}`, { type: mime })
}

export const removeLogo = () =>
  request('/api/account-settings/logo', {
    method: 'DELETE',
    errorMessageSources: [],
    fallbackMessage: 'Failed to remove logo',
  })
