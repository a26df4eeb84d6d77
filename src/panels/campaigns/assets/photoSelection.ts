import { createStore } from 'zustand/vanilla'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { PhotoLimits } from './assets.ts'
import { PHOTO_REQUESTS, type PhotoCheck, type PhotoRequests } from './photoRequests.ts'

/** A reference photo from which an image for a campaign is generated. */
export interface Photo {
  key: string
  /** Id of the photo's file. Null until the photo has been uploaded. */
  id: number | null
  name: string
  size: number
  state: 'uploading' | 'checking' | 'ready' | 'error'
  /** Why the photo can't be used. */
  message: string
}

/** A file that was selected in My Files. */
interface StoredPhoto {
  id: number
  title: string
  name: string
  size: number
  mime: string
}

const CHECK_INTERVAL_MS = 3000

export type PhotoSelection = ReturnType<typeof createPhotoSelection>

/**
 * Holds the reference photos for one image. Uploads them one after the other, and asks the service
 * about each of them until its file has been checked. This continues in the background until `stop`
 * is called.
 */
export function createPhotoSelection(service: PhotoRequests = PHOTO_REQUESTS) {
  const store = createStore(() => ({
    photos: [] as readonly Photo[],
    /** Why the photos that the user selected last were rejected, or null. */
    message: null as string | null,
  }))
  const { getState, setState } = store
  const stopController = new AbortController()
  const { signal } = stopController
  let uploadCount = 0
  let isPolling = false
  /** Aborting it ends the current pause between two rounds of checks. */
  let pauseController = new AbortController()

  async function upload(files: readonly File[], limits: PhotoLimits | null) {
    if (files.length === 0 || isAnyPhotoUploading()) return
    const message = getPhotoRejectionReason(getState().photos, files, limits)
    if (message) return setState({ message })
    const uploads = files.map((file) => ({
      key: `upload-${Date.now()}-${++uploadCount}`,
      file,
    }))
    addPhotos(
      uploads.map(({ key, file: { name, size } }) => ({
        key,
        id: null,
        name,
        size,
        state: 'uploading',
        message: '',
      })),
    )
    for (const { key, file } of uploads) {
      if (signal.aborted) return
      await uploadPhoto(key, file)
    }
  }

  async function uploadPhoto(key: string, file: File) {
    try {
      changePhoto(key, { id: await service.upload(file, signal), state: 'checking' })
      void pollPhotoChecks()
    } catch (failure) {
      const message =
        getErrorMessage(failure) || 'Upload was not confirmed. Check My Files before retrying.'
      changePhoto(key, { state: 'error', message })
    }
  }

  function choose({ id, title, name, size, mime }: StoredPhoto, limits: PhotoLimits | null) {
    if (isAnyPhotoUploading()) return
    const { photos } = getState()
    const message = photos.some((photo) => photo.id === id)
      ? 'That photo is already selected.'
      : getPhotoRejectionReason(photos, [{ size, type: mime }], limits)
    if (message) return setState({ message })
    addPhotos([
      { key: `file-${id}`, id, name: title || name, size, state: 'checking', message: '' },
    ])
    void pollPhotoChecks()
  }

  function checkAgain(key: string) {
    changePhoto(key, { state: 'checking', message: '' })
    void pollPhotoChecks()
  }

  /** Asks the service about the uploaded photos every few seconds, until all have been checked. */
  async function pollPhotoChecks() {
    if (isPolling) {
      // End the pause, if there is one, so that the photo that was just added is checked immediately.
      pauseController.abort()
      return
    }
    isPolling = true
    const mustContinue = () => getPhotosBeingChecked().length > 0 && !signal.aborted
    while (mustContinue()) {
      for (const photo of getPhotosBeingChecked()) await checkPhoto(photo)
      if (mustContinue()) {
        pauseController = new AbortController()
        await service.wait(CHECK_INTERVAL_MS, pauseController.signal)
      }
    }
    isPolling = false
  }

  async function checkPhoto({ key, id }: Photo) {
    if (id === null) return
    try {
      const result = getPhotoStateFromFileCheck(await service.check(id, signal))
      if (result) changePhoto(key, result)
    } catch (failure) {
      const message = getErrorMessage(failure) || 'Could not check this photo.'
      changePhoto(key, { state: 'error', message })
    }
  }

  const isAnyPhotoUploading = () => getState().photos.some(({ state }) => state === 'uploading')
  const getPhotosBeingChecked = () => getState().photos.filter(({ state }) => state === 'checking')
  const addPhotos = (photos: readonly Photo[]) =>
    setState((current) => ({ photos: [...current.photos, ...photos], message: null }))
  /** Does nothing if the user has removed the photo in the meantime. */
  const changePhoto = (key: string, changes: Partial<Photo>) =>
    setState(({ photos }) => ({
      photos: photos.map((photo) => (photo.key === key ? { ...photo, ...changes } : photo)),
    }))

  return {
    store,
    upload,
    choose,
    checkAgain,
    /** Removes a photo from the selection. Its file stays in My Files. */
    remove: (key: string) =>
      setState(({ photos }) => ({ photos: photos.filter((photo) => photo.key !== key) })),
    clear: () => setState({ photos: [], message: null }),
    stop() {
      stopController.abort()
      pauseController.abort()
    },
  }
}

const MB = 1024 * 1024

/** Returns why the new photos can't be added, or null. If one of them is rejected, all are. */
export function getPhotoRejectionReason(
  currentPhotos: readonly Pick<Photo, 'size'>[],
  newPhotos: readonly { size: number; type: string }[],
  limits: PhotoLimits | null,
): string | null {
  if (!limits?.limit) return 'Reference photos are unavailable with the current image settings.'
  if (currentPhotos.length + newPhotos.length > limits.limit)
    return `Choose up to ${limits.limit} reference photos.`
  if (newPhotos.some(({ type }) => !limits.accepted_mimes.includes(type)))
    return 'Choose JPEG, PNG or WebP photos.'
  if (newPhotos.some(({ size }) => size > limits.max_bytes))
    return `Each photo must be ${Math.round(limits.max_bytes / MB)} MB or smaller.`
  const total = [...currentPhotos, ...newPhotos].reduce((sum, { size }) => sum + size, 0)
  return total > limits.max_total_bytes ? 'Use smaller photos: the combined limit is 32 MB.' : null
}

/**
 * Converts the service's response about an uploaded photo to the photo's state. Returns null while
 * the service is still checking the photo.
 */
function getPhotoStateFromFileCheck(check: PhotoCheck): Partial<Photo> | null {
  if (check?.failed)
    return {
      state: 'error',
      message: check.message || 'File checks failed. Review this photo in My Files.',
    }
  if (check?.ready) return { state: 'ready', message: '' }
  if (check?.pending) return null
  return {
    state: 'error',
    message: 'Photo readiness could not be confirmed. Check My Files, then check again.',
  }
}
