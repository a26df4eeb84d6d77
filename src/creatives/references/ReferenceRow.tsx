import { memo, useId } from 'react'
import { Button, CheckboxField, TextAreaField } from '../../kit/ui/index.ts'
import { StudioMediaPlayer, type MediaKind } from '../media/StudioMediaPlayer.tsx'
import { fileDetailsStore, type FileDetails } from './fileDetails.ts'
import { MAX_NOTES_LENGTH, type VideoReference } from './records.ts'
import { ReferenceTile } from './ReferenceTile.tsx'
import type { ReferenceUploaderProps } from './ReferenceUploader.tsx'
import type { ReferenceEditor } from './createReferenceEditor.ts'

interface ReferenceRowProps extends Required<
  Pick<ReferenceUploaderProps, 'context' | 'sourceRole' | 'busy'>
> {
  id: number
  /** Position of the file in the list of references, starting at 1. */
  position: number
  /** Undefined until the details of the file have loaded. */
  file: FileDetails | undefined
  /** Null if the file can't be a reference, and undefined until that is known. */
  kind: MediaKind | null | undefined
  /** The entry in the list of references. Undefined if the file is only the source picture. */
  reference: VideoReference | undefined
  /** Whether the video or the 3D model is based on this picture. */
  isSourcePicture: boolean
  isPreviewOpen: boolean
  onPreviewChange: (id: number | null) => void
  editor: ReferenceEditor
}

/**
 * A file that is attached to a video or a 3D prototype, with its preview, its instructions and the
 * actions for it.
 */
export const ReferenceRow = memo(function ReferenceRow(props: ReferenceRowProps) {
  const {
    id,
    position,
    file,
    kind,
    reference,
    isSourcePicture,
    isPreviewOpen,
    onPreviewChange,
    editor,
  } = props
  const { context, sourceRole, busy } = props
  const isUsable = file?.available === true
  const previewKind = isUsable ? kind : null
  const name = file?.name
  const heading = useId()
  const sourceChoiceProps = { id, isSourcePicture, editor, disabled: busy || !isUsable }
  const togglePreview = () => onPreviewChange(isPreviewOpen ? null : id)
  return (
    <li className="qv-reference">
      {previewKind ? (
        <ReferenceTile
          fileId={id}
          kind={previewKind}
          name={name || `reference ${position}`}
          onPreview={togglePreview}
        />
      ) : (
        <span className="qv-reference-tile qv-shape-container">
          {getThumbnailPlaceholder(file, kind)}
        </span>
      )}
      <div className="qv-reference-words">
        <div className="qv-reference-name">
          <strong id={heading}>{name || `Loading reference ${position}…`}</strong>
          {previewKind && (
            <Button
              tone="quiet"
              size="small"
              disabled={busy}
              aria-expanded={isPreviewOpen}
              onClick={togglePreview}
            >
              {isPreviewOpen ? 'Hide preview' : 'Preview'}
            </Button>
          )}
          <Button
            tone="quiet"
            size="small"
            disabled={busy}
            aria-describedby={heading}
            onClick={() => editor.remove(id)}
          >
            Remove
          </Button>
        </div>
        {file && !isUsable && <UnusableFileNotice file={file} />}
        {isSourcePicture && !kind && <small>Selected render image</small>}
        {kind === 'image' && context === 'video' && (
          <VideoSourceCheckbox {...sourceChoiceProps} sourceRole={sourceRole} />
        )}
        {kind === 'image' && context === 'cad' && <ModelSourceButtons {...sourceChoiceProps} />}
      </div>
      {reference && (
        <TextAreaField
          className="qv-reference-notes"
          label="How should Quorvin use this reference?"
          aria-label={`Instructions for ${name || `reference ${position}`}`}
          assistantFieldName={`video_reference_${id}`}
          rows={2}
          maxLength={MAX_NOTES_LENGTH}
          disabled={busy}
          placeholder={context === 'cad' ? CAD_EXAMPLE : getReferenceInstructionsExample(kind)}
          value={reference.notes}
          onChange={(notes) => editor.setNotes(id, notes)}
        />
      )}
      {isPreviewOpen && previewKind && (
        <div className="qv-reference-preview">
          <StudioMediaPlayer fileId={id} kind={previewKind} label={name || 'Reference'} />
        </div>
      )}
    </li>
  )
})

/** Returns the text that is displayed if a reference file has no thumbnail. */
function getThumbnailPlaceholder(
  file: FileDetails | undefined,
  kind: MediaKind | null | undefined,
): string {
  if (file && !file.available) return 'Unavailable'
  return file && kind === null ? 'No preview' : 'Loading…'
}

const UnusableFileNotice = ({ file }: { file: FileDetails }) =>
  file.loadFailed ? (
    <p>
      This file could not be read.{' '}
      <Button tone="quiet" size="small" onClick={() => fileDetailsStore.reload([file.id])}>
        Try again
      </Button>
    </p>
  ) : (
    <p>This file is unavailable or still being checked. Remove it or choose it again when ready.</p>
  )

interface SourceChoiceProps extends Pick<ReferenceRowProps, 'id' | 'isSourcePicture' | 'editor'> {
  disabled: boolean
}

/** Lets the user select this picture as the one that the video is based on. */
function VideoSourceCheckbox(props: SourceChoiceProps & Pick<ReferenceRowProps, 'sourceRole'>) {
  const { id, sourceRole, isSourcePicture, editor, disabled } = props
  const label =
    sourceRole === 'subject' ? 'Use as character / product reference' : 'Use as opening frame'
  return (
    <CheckboxField
      label={isSourcePicture ? `${label} — selected for rendering` : label}
      disabled={disabled}
      value={isSourcePicture}
      onChange={(isChosen) => editor.chooseVideoSource(isChosen ? id : null)}
    />
  )
}

/** Lets the user select this picture as the one that the 3D model is based on. */
const ModelSourceButtons = ({ id, isSourcePicture, editor, disabled }: SourceChoiceProps) => (
  <div className="qv-reference-target">
    <Button
      size="small"
      icon={isSourcePicture ? 'check' : undefined}
      aria-pressed={isSourcePicture}
      disabled={disabled}
      onClick={() => editor.chooseModelSource(id, { shouldCreateModel: false })}
    >
      {isSourcePicture ? 'Target design selected' : 'Use this design'}
    </Button>
    <Button
      size="small"
      disabled={disabled}
      onClick={() => editor.chooseModelSource(id, { shouldCreateModel: true })}
    >
      Create model from this
    </Button>
  </div>
)

const CAD_EXAMPLE =
  'For example: side view of the viola; follow this curved edge. Measurements must be supplied separately.'

const getReferenceInstructionsExample = (kind: MediaKind | null | undefined) =>
  kind === 'audio'
    ? 'For example: a warm voice or the musical mood to describe in Audio direction. This does not clone or attach the recording.'
    : 'For example: use this robot as the main character, or describe this clip’s lighting and movement in the Storyboard.'
