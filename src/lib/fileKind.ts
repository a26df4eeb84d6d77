/** The kind of a stored file, which determines how it is displayed. */
export type FileKind = 'html' | 'image' | 'video' | 'pdf' | 'office' | 'text' | 'other'

const OFFICE_TYPES =
  /officedocument|msword|ms-excel|ms-powerpoint|vnd\.openxmlformats|vnd\.oasis\.opendocument|^application\/rtf$/
const OFFICE_EXTENSIONS = new Set('doc docx xls xlsx ppt pptx rtf odt ods odp'.split(' '))
const TEXT_TYPES = /^(text\/|application\/(json|xml|javascript)$)/
const TEXT_EXTENSIONS = new Set(
  `js jsx ts tsx py php rb rs go java kt swift c cpp h hpp cs scala sh bash zsh sql yml yaml toml ini
   env md markdown txt log css scss sass less html htm vue svelte astro lua r jl dart json xml csv tsv`.split(
    /\s+/,
  ),
)

export function classifyFileKind(mime: string, name: string): FileKind {
  const extension = getExtension(name)
  if (mime === 'image/vnd.adobe.photoshop' || name.toLowerCase().endsWith('.psd')) return 'other'
  if (isHtmlFile(mime, name)) return 'html'
  if (mime.startsWith('image/')) return 'image'
  if (mime.startsWith('video/')) return 'video'
  if (mime === 'application/pdf') return 'pdf'
  if (OFFICE_TYPES.test(mime) || OFFICE_EXTENSIONS.has(extension)) return 'office'
  if (TEXT_TYPES.test(mime) || TEXT_EXTENSIONS.has(extension)) return 'text'
  return 'other'
}

export const isPreviewableFile = (mime: string, name: string): boolean =>
  classifyFileKind(mime, name) !== 'other'

export const isHtmlFile = (mime = '', name = ''): boolean =>
  mime === 'text/html' || /^html?$/.test(getExtension(name))

/**
 * Returns the extension of a file name. A name without a dot is returned as a whole, because files
 * such as `env` are text files.
 */
const getExtension = (name: string) => name.slice(name.lastIndexOf('.') + 1).toLowerCase()
