import type { MediaKind } from '../../media/StudioMediaPlayer.tsx'
import { fileDetailsStore, type FileDetails } from '../../references/fileDetails.ts'
import { VIDEO_REFERENCE_EXTENSIONS } from '../../references/records.ts'
import {
  validateMediaFiles,
  uploadMedia,
  type MediaUploadLimits,
} from '../../references/uploadMedia.ts'
import { prepareConversation } from '../studio/conversation.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'

/**
 * Uploads a file for the open video. The file is saved in the conversation `threadId`. By
 * default, this is the open conversation or, if none is open, the one that belongs to the video.
 */
export async function uploadFileForMovie(
  studio: VideoStudioCore,
  file: File,
  options: Pick<MediaUploadLimits, 'kinds' | 'maxEachBytes' | 'limitMessage' | 'threadId'>,
): Promise<FileDetails> {
  const threadId = options.threadId ?? (await getOrCreateThreadId(studio))
  await validateMediaFiles([file], { ...options, threadId })
  // There is always an ID, because `uploadMedia` throws if the upload has failed.
  const [id = 0] = await uploadMedia([file], { threadId })
  const { name, size, type: mime } = file
  const details = {
    id,
    name,
    size,
    mime: mime || guessMimeType(name, options.kinds),
    available: true,
  }
  fileDetailsStore.add(details)
  return details
}

async function getOrCreateThreadId(studio: VideoStudioCore): Promise<number> {
  const { threadId } = studio.getEnvironment()
  if (threadId) return threadId
  const { saved, dirty } = studio.brief.store.getState()
  if (!saved || dirty)
    throw new Error('Save or discard the Brief draft before uploading a shot reference.')
  return prepareConversation(studio, saved)
}

/** Guesses the MIME type of a file from its extension, because some devices don't report it. */
function guessMimeType(name: string, kinds: readonly MediaKind[]): string {
  const extension = name.split('.').at(-1)?.toLowerCase() ?? ''
  const kind = kinds.find((each) => VIDEO_REFERENCE_EXTENSIONS[each].includes(extension))
  return MIMES[kind ?? 'image']
}

const MIMES: Record<MediaKind, string> = {
  image: 'image/jpeg',
  video: 'video/mp4',
  audio: 'audio/mpeg',
}
