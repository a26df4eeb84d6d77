/*
 * Prepares picked image files for a site template: one function rejects unsupported types and
 * sizes by throwing, the other builds a key and Base64 entry without checking again, so the check
 * has to run first.
 */
import { blobToBase64 } from '../../../lib/blobToBase64.ts'
import { createUuid } from '../../../lib/ids.ts'

const MAX_BYTES = 8 * 1024 * 1024
export const GRAPHIC_TYPES = ['image/png', 'image/jpeg', 'image/webp']

export function checkGraphicFiles(files: readonly File[]): void {
  if (files.length > 1 && files.some(({ size }) => size > MAX_BYTES))
    throw new Error('Each image must be under 8 MB.')
  if (files.some(({ size, type }) => size > MAX_BYTES || !GRAPHIC_TYPES.includes(type)))
    throw new Error('Choose a PNG, JPG or WebP image under 8 MB.')
}

/** Converts a picture to an entry for the `assets` of a site template. */
export async function createAssetEntry(file: File) {
  // JPEG isn't listed and falls back to "jpg". The preview later derives the image format from
  // this ending.
  const extension = { 'image/png': 'png', 'image/webp': 'webp' }[file.type] ?? 'jpg'
  const asset = { base64: await blobToBase64(file), alt: file.name }
  return [`assets/${createUuid()}.${extension}`, asset] as const
}
