import type { CameraResult } from '../device/device.ts'

/**
 * Returns the name and the MIME type of a photo or video. Example of a name:
 * "quorvin-photo-2026-12-22T09-05-00-000Z.jpg".
 */
export function getCameraFileInfo(
  { isVideo, format }: CameraResult,
  fileNamePrefix: string,
  now: Date,
) {
  const extension = (format || (isVideo ? 'mp4' : 'jpeg')).toLowerCase().replace(/^jpeg$/, 'jpg')
  const subtype = MIME_SUBTYPES[extension] ?? extension
  return {
    name: `${fileNamePrefix}-${now.toISOString().replace(/[:.]/g, '-')}.${extension}`,
    mime: `${isVideo ? 'video' : 'image'}/${subtype}`,
  }
}

const MIME_SUBTYPES: Record<string, string> = { jpg: 'jpeg', mov: 'quicktime' }

/** Returns a name for a file that another app has shared without one. */
export function getDefaultSharedFileName(mime = ''): string {
  return `shared-file.${EXTENSIONS[mime.toLowerCase()] ?? 'bin'}`
}

const EXTENSIONS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'application/pdf': 'pdf',
}
