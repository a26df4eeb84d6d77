import { useLoad, usePagedList, usePoll } from '../../../kit/data/index.ts'
import { toObjectOrEmpty, toTextOrEmpty } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { getAssetKind, getAssetName, loadVideoAssets } from '../home/assets.ts'
import { useVideoStudio } from '../useVideo.ts'
import { getSoundtrackMix, markSoundtrackMixSaved } from './mixes.ts'
import {
  getMixRequestBody,
  getSoundtrackAudioChoices,
  isSoundtrackItemPending,
  loadSoundtrack,
  type SoundtrackItem,
} from './soundtrack.ts'

const POLL_MS = 4000

/**
 * Loads the audio that was generated for a video and the user's own audio files, and requests new
 * audio.
 */
export function useSoundtrack(videoId: number, isOpen: boolean) {
  const studio = useVideoStudio()
  const soundtrack = useLoad(
    ['video soundtrack', videoId],
    (signal) => loadSoundtrack(studio, videoId, signal),
    { enabled: isOpen },
  )
  const files = usePagedList(
    ['video audio files'],
    async (page, signal) => {
      const { items, hasMore } = await loadVideoAssets(page, 'files', signal)
      return { items: items.filter((file) => getAssetKind(file) === 'audio'), hasMore }
    },
    { enabled: isOpen },
  )
  const items = soundtrack.data?.items ?? []
  const hasPendingItems = items.some(isSoundtrackItemPending)
  // Unlike `reload`, this has no loading state, which would flicker with each poll.
  usePoll(() => soundtrack.refreshInBackground(), {
    everyMs: POLL_MS,
    enabled: isOpen && hasPendingItems,
  })

  /**
   * Requests music (`body` is from `MusicGenerator`), or a version of the movie with another
   * soundtrack (`getMixRequestBody`). Returns the message from the service. `onRequested` is called
   * once the service has accepted the request.
   */
  async function requestAudio(body: object, onRequested: () => void): Promise<string> {
    const latestFinishedItem = items.find((item) => !isSoundtrackItemPending(item))
    const message = await studio.paidRequests.create({
      path: path`videos/${videoId}/soundtrack`,
      takesLong: true,
      body,
      // Identifies retries, which return the same audio instead of buying it again. Once an item has
      // finished, the same settings count as a new request.
      identity: [body, latestFinishedItem?.id],
      read: (answer) => toTextOrEmpty(toObjectOrEmpty(answer)['message']),
    })
    onRequested()
    await soundtrack.reload()
    return message
  }

  /** Requests a version of the movie with the user's soundtrack settings. */
  function requestMix(renderId: number): Promise<string> {
    const mix = getSoundtrackMix(studio, renderId)
    return requestAudio(getMixRequestBody(mix, renderId), () =>
      markSoundtrackMixSaved(studio, renderId, mix),
    )
  }

  return {
    items,
    hasPendingItems,
    musicModels: soundtrack.data?.music_models ?? null,
    files,
    audioChoices: getSoundtrackAudioChoices(
      files.items.map((file) => ({ id: file.id, name: getAssetName(file) })),
      items,
    ),
    isRefreshing: soundtrack.refreshing,
    error: soundtrack.error ?? files.error,
    reload: () => void Promise.all([soundtrack.reload(), files.reload()]),
    requestAudio,
    requestMix,
    removeItem: (id: SoundtrackItem['id']) =>
      soundtrack.setData((current) => ({
        ...current,
        items: current.items.filter((item) => item.id !== id),
      })),
  }
}
