/*
 * Lets the user describe a picture, sends the request and offers the result for the page. The
 * prompt is kept in the studio, while the action, the source picture and the result are in the
 * `artwork` store, so other sections can set them. `CreateArtworkForm` starts `generateArtwork`,
 * which stores a file id on success; `GeneratedArtworkResult` then appears and adds the picture or
 * replaces the source with it.
 */
import { useState } from 'react'
import { useStore } from '../../../../kit/data/index.ts'
import {
  ArtworkImage,
  Button,
  TextAreaWithDictation,
  HintText,
  SegmentedControlField,
  SelectField,
  Toolbar,
} from '../../../../kit/ui/index.ts'
import { path } from '../../../../lib/urls.ts'
import { useTextKeptInStudio } from '../../../panel/useTextKeptInStudio.ts'
import { useOpenDesignState, useStudio } from '../../../panel/useStudio.ts'
import { getLastSelectedObject, getCurrentPage } from '../../session/objects.ts'
import { createArtworkHelpPrompt } from '../prompts.ts'
import {
  discardArtworkRequestAndResult,
  discardArtworkRequestIfConfirmed,
  generateArtwork,
  getPagePictures,
} from './artworkGeneration.ts'
import { hasStoredArtworkRequest } from './artworkRequests.ts'
import type { ArtworkState } from './artworkStore.ts'
import {
  addGeneratedArtwork,
  canReplacePicture,
  hasReachedObjectLimit,
  replaceWithGeneratedArtwork,
} from './generatedArtwork.ts'
import './artwork.css'

/**
 * `as const` keeps the values as the literal types "generate" and "edit" instead of any string.
 */
const ACTIONS = [
  { value: 'generate', label: 'Generate new artwork' },
  { value: 'edit', label: 'Edit an image in this design' },
] as const

/** A form where the user describes a picture, has it generated and adds it to the page. */
export function CreateArtworkForm() {
  const { prefillChat, busy, threadId, model, core } = useStudio()
  const { artwork, design } = core
  const { action, resultFileId, sourceObjectId } = useStore(artwork)
  const [prompt, setPrompt] = useTextKeptInStudio('artwork prompt')
  const [isDictating, setDictating] = useState(false)
  // When switching to "edit", a selected picture that has a file becomes the source right away.
  // With any other selection, the earlier source stays.
  const changeArtworkAction = (newAction: ArtworkState['action']) => {
    const object = getLastSelectedObject(design.getState())
    // Pictures without a file can't be edited, because `generateArtwork` sends the file id of the
    // source.
    const isPicture = object?.type === 'image' && Boolean(object.file_id)
    artwork.setState({
      action: newAction,
      ...(newAction === 'edit' && isPicture && { sourceObjectId: object.id }),
    })
  }
  // A prompt of spaces counts as missing. This checks just that a source was chosen;
  // `generateArtwork` looks it up on the current page before sending anything.
  const isInputMissing = !prompt.trim() || (action === 'edit' && !sourceObjectId)
  const submitArtworkPrompt = () => {
    // A request belongs to a conversation, so nothing is sent without one. The check also narrows
    // `threadId` to a number.
    if (threadId !== null) void generateArtwork(core, { threadId, model, prompt })
  }
  return (
    <>
      <SegmentedControlField
        label="Action"
        value={action}
        disabled={busy}
        onChange={changeArtworkAction}
        options={ACTIONS}
      />
      {action === 'edit' && <SourcePictureField />}
      <TextAreaWithDictation
        label="Describe the artwork"
        assistantFieldName="artwork_prompt"
        rows={4}
        maxLength={6000}
        dictation={{ onBusy: setDictating }}
        value={prompt}
        onChange={setPrompt}
      />
      <Toolbar>
        <Button
          tone={resultFileId ? 'secondary' : 'primary'}
          disabled={threadId === null || isInputMissing || isDictating}
          busy={busy}
          onClick={submitArtworkPrompt}
        >
          Generate artwork
        </Button>
        <Button
          disabled={busy || !hasStoredArtworkRequest(core.scope)}
          onClick={() => discardArtworkRequestIfConfirmed(core)}
        >
          New request / variation
        </Button>
        <Button tone="quiet" onClick={() => prefillChat(createArtworkHelpPrompt(prompt))}>
          Brainstorm in chat
        </Button>
      </Toolbar>
      {threadId === null && (
        <HintText>
          Start or open a conversation to generate artwork. Uploading your own artwork works without
          a conversation.
        </HintText>
      )}
      {resultFileId !== null && <GeneratedArtworkResult fileId={resultFileId} />}
    </>
  )
}

/**
 * Chooses the picture to edit among those on the current page. Locked pictures are offered as
 * well, because the result can be added as a separate picture.
 */
function SourcePictureField() {
  const { busy, core } = useStudio()
  const { artwork } = core
  const sourceObjectId = useStore(artwork, (state) => state.sourceObjectId)
  const page = useOpenDesignState(getCurrentPage)
  // Leaves out pictures without a file, which `generateArtwork` would refuse.
  const pictures = page ? getPagePictures(page).filter(({ file_id }) => file_id) : []
  // The source may have been deleted or be on another page. The field then shows "Choose the exact
  // image", although the store still has the old id.
  const hasSource = pictures.some(({ id }) => id === sourceObjectId)
  return (
    <SelectField
      label="Source image"
      value={hasSource ? (sourceObjectId ?? '') : ''}
      disabled={busy}
      onChange={(id) => artwork.setState({ sourceObjectId: id || null })}
      options={[
        { value: '', label: 'Choose the exact image' },
        ...pictures.map(({ id, name, locked }, index) => ({
          value: id,
          label: `${index + 1}. ${name}${locked ? ' (locked)' : ''}`,
        })),
      ]}
    />
  )
}

/**
 * Shows the generated picture and what can be done with it. After an edit, replacing the source is
 * the primary action; otherwise, there is nothing to replace and adding the picture is.
 */
function GeneratedArtworkResult({ fileId }: { fileId: number }) {
  const { busy, core } = useStudio()
  const pictureToReplace = useStore(core.artwork, (state) => state.pictureToReplace)
  // Evaluated against the current state of the design, so the "Replace" button is disabled as soon
  // as the source no longer qualifies. The null check comes first because `canReplacePicture`
  // needs a picture.
  const { isReplaceable, isFull, readOnly } = useOpenDesignState((state) => ({
    isReplaceable: pictureToReplace !== null && canReplacePicture(state, pictureToReplace),
    isFull: hasReachedObjectLimit(state),
    readOnly: state.readOnly,
  }))
  // Applies to the two buttons that change the page. Preparing another variation leaves the
  // document alone, so it just depends on `busy`.
  const isDisabled = busy || readOnly
  return (
    <div className="qv-artwork-result">
      <ArtworkImage src={path`/api/creatives/artwork/${fileId}/preview`} alt="Generated artwork" />
      <div>
        {pictureToReplace && (
          <Button
            tone="primary"
            disabled={isDisabled || !isReplaceable}
            onClick={() => replaceWithGeneratedArtwork(core)}
          >
            Replace {pictureToReplace.name}
          </Button>
        )}
        <Button
          tone={pictureToReplace ? 'secondary' : 'primary'}
          disabled={isDisabled || isFull}
          onClick={() => addGeneratedArtwork(core)}
        >
          Add artwork to this page
        </Button>
        <Button tone="quiet" disabled={busy} onClick={() => discardArtworkRequestAndResult(core)}>
          Prepare another variation
        </Button>
        {pictureToReplace && !isReplaceable && (
          <HintText>
            Replacement is unavailable because the source was changed, locked, saved or closed. Your
            result is in Files and can still be added as a separate image.
          </HintText>
        )}
      </div>
    </div>
  )
}
