import type { CameraResult } from '../device/device.ts'

/** What to call a photo or video, and what it is: "quorvin-photo-2026-12-22T09-05-00-000Z.jpg". */
export function cameraFile({ isVideo, format }: CameraResult, prefix: string, now: Date) {
  const extension = (format || (isVideo ? 'mp4' : 'jpeg')).toLowerCase().replace(/^jpeg$/, 'jpg')
  const subtype = MIME_SUBTYPES[extension] ?? extension
  return {
    name: `${prefix}-${now.toISOString().replace(/[:.]/g, '-')}.${extension}`,
    mime: `${isVideo ? 'video' : 'image'}/${subtype}`,
  }
}

const MIME_SUBTYPES: Record<string, string> = { jpg: 'jpeg', mov: 'quicktime' }

/** Other apps may share a file without a name. */
export function sharedFileName(mime = ''): string {
  return `shared-file.${EXTENSIONS[mime.toLowerCase()] ?? 'bin'}`
}

const EXTENSIONS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'application/pdf': 'pdf',
}
