import { useState } from 'react'
import { FileLibraryPicker } from '../../../files/index.ts'
import {
  AuthImage,
  Button,
  SelectFilesButton,
  HintText,
  PlainList,
  ActionError,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import type { Photo, PhotoSelection } from './photoSelection.ts'
import type { PhotoLimits } from './assets.ts'

interface ReferencePhotosProps {
  photoSelection: PhotoSelection
  photos: readonly Photo[]
  message: string | null
  limits: PhotoLimits | null
  /** Whether the photos can't be changed, because an image is being generated from them. */
  disabled: boolean
}

const PLACEHOLDERS = {
  uploading: 'Uploading…',
  checking: 'Checking…',
  ready: 'Checking…',
  error: 'Needs attention',
}

const STATES = {
  uploading: 'Saving to My Files',
  checking: 'Waiting for file checks',
  ready: 'Ready to use',
  error: 'Not ready',
}

/** Lets the user upload or choose reference photos for an image, for example of a product. */
export function ReferencePhotos(props: ReferencePhotosProps) {
  const { photoSelection, photos, message, limits, disabled } = props
  const [isChoosing, setChoosing] = useState(false)
  const limit = limits?.limit ?? 0
  const isAddingDisabled =
    disabled ||
    limit === 0 ||
    photos.length >= limit ||
    photos.some(({ state }) => state === 'uploading')
  return (
    <section
      className="qv-campaigns-photos"
      aria-label="Your photos"
      data-panel-section="Reference photos"
    >
      <h4>
        Your photos <small>· optional{limit > 0 && ` · ${photos.length}/${limit}`}</small>
      </h4>
      <HintText>
        Add product or brand photos, then describe how to use them. Originals stay in My Files;
        removing a photo here only removes it from this draft.
      </HintText>
      <div className="qv-campaigns-line">
        <SelectFilesButton
          size="small"
          icon="add"
          multiple
          accept="image/jpeg,image/png,image/webp"
          disabled={isAddingDisabled}
          onFiles={(files) => void photoSelection.upload(files, limits)}
        >
          Upload photos
        </SelectFilesButton>
        <Button
          size="small"
          icon="folder"
          disabled={isAddingDisabled}
          onClick={() => setChoosing(true)}
        >
          Choose from My Files
        </Button>
      </div>
      <HintText>
        {limit > 0
          ? 'JPEG, PNG or WebP · up to 8 MB and 16 megapixels each · 32 MB combined'
          : 'Reference photos are unavailable until supported image settings are loaded. You can still create an image from a description.'}
      </HintText>
      <ActionError>{message}</ActionError>
      {photos.length > 0 && (
        <PlainList aria-label="Selected reference photos">
          {photos.map((photo, index) => (
            <PhotoCard
              key={photo.key}
              photo={photo}
              number={index + 1}
              disabled={disabled}
              photoSelection={photoSelection}
            />
          ))}
        </PlainList>
      )}
      {photos.some(({ state }) => state !== 'ready') && (
        <HintText>
          Wait for each photo to be ready, or remove it, before creating your image. Uploads
          continue while you use other tabs in this campaign.
        </HintText>
      )}
      <FileLibraryPicker
        isOpen={isChoosing && !disabled}
        title="Choose a reference photo"
        imagesOnly
        onSelect={(file) => {
          photoSelection.choose(file, limits)
          setChoosing(false)
        }}
        onClose={() => setChoosing(false)}
      />
    </section>
  )
}

interface PhotoCardProps {
  photo: Photo
  number: number
  disabled: boolean
  photoSelection: PhotoSelection
}

function PhotoCard({ photo, number, disabled, photoSelection }: PhotoCardProps) {
  const { key, id, name, state, message } = photo
  return (
    <li className="qv-shape-container" data-tone={state === 'error' ? 'error' : undefined}>
      {state === 'ready' && id !== null ? (
        <AuthImage
          fileId={id}
          src={path`/api/files/${id}/preview`}
          alt={`Photo ${number}: ${name}`}
        />
      ) : (
        <span className="qv-campaigns-photo-place">{PLACEHOLDERS[state]}</span>
      )}
      <strong>Photo {number}</strong>
      <span title={name}>{name}</span>
      <small role="status">{(state !== 'ready' && message) || STATES[state]}</small>
      {state === 'error' && id !== null && (
        <Button
          size="small"
          tone="quiet"
          disabled={disabled}
          onClick={() => photoSelection.checkAgain(key)}
        >
          Check again
        </Button>
      )}
      <Button
        size="small"
        tone="quiet"
        aria-label={`Remove photo ${number}: ${name}`}
        disabled={disabled || state === 'uploading'}
        onClick={() => photoSelection.remove(key)}
      >
        Remove
      </Button>
    </li>
  )
}
