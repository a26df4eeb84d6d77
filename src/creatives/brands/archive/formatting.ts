/** Replaces characters that aren't allowed in file names. */
export const toSafeFileName = (name: string): string =>
  name.replace(/[^\p{L}\p{N}._ -]/gu, '_').slice(0, 90) || 'Brand kit'

/**
 * A value from a saved brand kit. It is undefined if the kit was saved before the field existed.
 */
type FieldValue = string | number | null | undefined

/**
 * Quotes a CSV cell. Text that a spreadsheet app would run as a formula gets an apostrophe in
 * front.
 */
export function csvCell(value: FieldValue): string {
  const text = toText(value)
  const safeText = /^[=+@\-\t\r]/.test(text) ? `' ${text}` : text
  return `"${safeText.replaceAll('"', '""')}"`
}

const ESCAPES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

export const escapeHtml = (value: FieldValue): string =>
  toText(value).replace(/[&<>"']/g, (character) => ESCAPES[character] ?? '')

const toText = (value: FieldValue) => String(value ?? '')

const EXTENSIONS: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/svg+xml': 'svg',
  'application/pdf': 'pdf',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'text/plain': 'txt',
  'image/vnd.adobe.photoshop': 'psd',
  'image/x-eps': 'eps',
  'application/postscript': 'eps',
  'video/mp4': 'mp4',
  'audio/mpeg': 'mp3',
  'audio/wav': 'wav',
}

export const getFileExtension = (mimeType: string): string =>
  EXTENSIONS[mimeType.split(';')[0]!.trim().toLowerCase()] ?? 'bin'
