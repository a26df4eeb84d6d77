import {
  id,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../../lib/read.ts'
import { LIST_FIELDS } from '../workspace/siteRows.ts'

/** An image that is stored on the site. */
export type SiteImage = Read<typeof readImage>
export const readImage = object({
  id,
  original_name: text,
  /** Path on the site, for example "/uploads/roof.jpg". */
  url_path: text,
  /** Alternative text of the image. Empty for decorative images. */
  alt_text: text,
  mime_type: text,
  size_bytes: optional(number),
  width: number,
  height: number,
  /**
   * Hash of the image's current version. Changes have to include it as `expected_hash`, so an image
   * without a hash can't be changed.
   */
  content_hash: optional(idAsIs),
  file_available: (value: unknown) => value !== false,
})

export const readImages = object({ ...LIST_FIELDS, items: list(readImage) })

/**
 * Returns the absolute URL of an image, or an empty string if its path is outside of the site's
 * image folders.
 */
export function mediaItemUrl(
  { url_path: path }: Pick<SiteImage, 'url_path'>,
  siteUrl: string,
): string {
  const isImagePath = /^\/(?:uploads|assets\/lw)\//.test(path) && !/\.\.|\\/.test(path)
  return isImagePath && URL.canParse(path, siteUrl) ? new URL(path, siteUrl).href : ''
}

const MB = 1024 * 1024

export function formatFileSize({ size_bytes: bytes }: Pick<SiteImage, 'size_bytes'>): string {
  if (bytes === null) return ''
  return bytes >= MB ? `${(bytes / MB).toFixed(1)} MB` : `${(bytes / 1024).toFixed(1)} KB`
}

export const getImageName = ({ original_name }: SiteImage): string => original_name || 'Image'

export const formatDimensions = ({ width, height }: SiteImage): string =>
  width && height ? `${width} × ${height}` : ''

export const IMAGE_KINDS = ['image/png', 'image/jpeg', 'image/webp']

export const isValidImageUpload = ({ type, size }: Pick<File, 'type' | 'size'>): boolean =>
  IMAGE_KINDS.includes(type) && size <= 8 * MB
