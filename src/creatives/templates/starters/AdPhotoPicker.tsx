import { ArrowLeft } from 'lucide-react'
import { useState } from 'react'
import { FileLibraryPicker, uploadToMyFiles, type FileRecord } from '../../../files/index.ts'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  ArtworkImage,
  Button,
  SelectFilesButton,
  IconButton,
  PlainList,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { fileDetailsStore } from '../../references/fileDetails.ts'
import { MAX_PHOTOS, type AdPhoto } from '../ads/scenes.ts'
import { useTemplateActions } from '../useTemplateActions.ts'

interface AdPhotoPickerProps {
  photos: readonly AdPhoto[]
  onChange: (change: (photos: readonly AdPhoto[]) => readonly AdPhoto[]) => void
}

const PHOTO_TYPES = ['image/png', 'image/jpeg', 'image/webp']
const MAX_BYTES = 8 * 1024 * 1024

const isUsablePhoto = ({ type, size }: { type: string; size: number }) =>
  PHOTO_TYPES.includes(type) && size <= MAX_BYTES

/**
 * Lets the user add photos for an animated ad. They are listed in the order of the scenes that show
 * them.
 */
export function AdPhotoPicker({ photos, onChange }: AdPhotoPickerProps) {
  const { busy, toast } = useStudio()
  const { runExclusive } = useTemplateActions()
  const [isFileLibraryOpen, setFileLibraryOpen] = useState(false)
  // Shows its errors in the dialog of the file library, not as a toast like `runExclusive`.
  const libraryAction = useActionRunner()
  const isDisabled = busy || photos.length >= MAX_PHOTOS
  const addPhotos = (newPhotos: readonly AdPhoto[]) =>
    onChange((current) => {
      const addedPhotos = newPhotos.filter(({ id }) => !current.some((photo) => photo.id === id))
      return [...current, ...addedPhotos].slice(0, MAX_PHOTOS)
    })
  const movePhotoEarlier = (id: AdPhoto['id']) =>
    onChange((current) => {
      const index = current.findIndex((photo) => photo.id === id)
      const photo = current[index]
      return photo ? current.toSpliced(index, 1).toSpliced(index - 1, 0, photo) : current
    })
  const uploadAndAddPhotos = (files: File[]) =>
    runExclusive(async () => {
      if (photos.length + files.length > MAX_PHOTOS || !files.every(isUsablePhoto))
        throw new Error('Choose up to six PNG, JPEG or WebP photos, each up to 8 MB.')
      const readyPhotos = await uploadPhotos(files)
      addPhotos(readyPhotos)
      if (readyPhotos.length === 0)
        throw new Error(
          'Your photos are saved but not ready yet. You can choose them from Files later.',
        )
      const isIncomplete = readyPhotos.length < files.length
      toast(
        `${readyPhotos.length} photo(s) ready. Choose a template to assemble your draft.` +
          (isIncomplete
            ? ' Some photos are still unavailable; check Files before trying again.'
            : ''),
      )
    })
  const closeFileLibrary = () => {
    libraryAction.clearError()
    setFileLibraryOpen(false)
  }
  const addPhotoFromLibrary = ({ id, title, name, mime, size }: FileRecord) =>
    libraryAction.run('add photo', async () => {
      if (!isUsablePhoto({ type: mime, size }))
        throw new Error('Choose PNG, JPEG or WebP up to 8 MB.')
      const readyPhotos = await filterAvailablePhotos([{ id, name: title || name }])
      if (readyPhotos.length === 0) throw new Error('This photo is not ready in Files yet.')
      addPhotos(readyPhotos)
      closeFileLibrary()
      toast('Photo ready. Choose a template to assemble your draft.')
    })
  return (
    <div className="qv-photo-tray">
      <Toolbar>
        <SelectFilesButton
          size="small"
          accept={PHOTO_TYPES.join()}
          multiple
          disabled={isDisabled}
          onFiles={(files) => void uploadAndAddPhotos(files)}
        >
          Upload photos
        </SelectFilesButton>
        <Button
          size="small"
          icon="folder"
          disabled={isDisabled}
          onClick={() => setFileLibraryOpen(true)}
        >
          Choose from Files
        </Button>
        <small>
          {photos.length}/{MAX_PHOTOS} · order becomes scene order
        </small>
      </Toolbar>
      {photos.length > 0 && (
        <PlainList aria-label="Ad photos">
          {photos.map(({ id, name }, index) => (
            <li key={id} className="qv-shape-container">
              <ArtworkImage src={path`/api/creatives/artwork/${id}/preview`} alt="" />
              <span>
                {index + 1}. {name}
              </span>
              <IconButton
                icon={<ArrowLeft />}
                label={`Move ${name} earlier`}
                disabled={busy || index === 0}
                onClick={() => movePhotoEarlier(id)}
              />
              <IconButton
                icon="close"
                label={`Remove ${name}`}
                disabled={busy}
                onClick={() => onChange((current) => current.filter((photo) => photo.id !== id))}
              />
            </li>
          ))}
        </PlainList>
      )}
      <FileLibraryPicker
        isOpen={isFileLibraryOpen}
        title="Add a photo to your ad"
        initialView="grid"
        initialType="image"
        selectionError={libraryAction.error}
        selectionBusy={libraryAction.busy}
        onSelect={(file) => void addPhotoFromLibrary(file)}
        onClose={closeFileLibrary}
      />
    </div>
  )
}

async function uploadPhotos(files: readonly File[]): Promise<AdPhoto[]> {
  const stored = await uploadToMyFiles(files)
  emitResourceChanged(['files'])
  return filterAvailablePhotos(
    stored.map(({ id, title, name, original_name }) => ({
      id,
      name: title || name || original_name || 'Uploaded photo',
    })),
  )
}

/**
 * Returns only the photos that can be displayed. Leaves out those that are still being checked or
 * aren't available.
 */
async function filterAvailablePhotos(photos: readonly AdPhoto[]): Promise<AdPhoto[]> {
  await fileDetailsStore.reload(photos.map(({ id }) => id))
  const detailsById = fileDetailsStore.getState()
  return photos.filter(({ id }) => detailsById[id]?.available)
}
