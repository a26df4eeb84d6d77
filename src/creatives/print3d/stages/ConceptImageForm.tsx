/*
 * Turns the typed direction and the current draft into a request for one concept picture. The form
 * only reads state and passes the direction to `createConceptImage`, which has two outcomes.
 * Without an open conversation, it puts a prompt into the chat and ends there. Otherwise it sends
 * the request and stores the finished picture's file ID as `conceptFileId` in the session, where
 * the review of the concept reads it.
 */
import { Button, HintText, TextAreaField, Toolbar } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { useTextKeptInStudio } from '../../panel/useTextKeptInStudio.ts'
import { appendAdviceToLostResponseError } from '../actions.ts'
import { getConceptChatPrompt, getConceptImagePrompt } from '../prompts.ts'
import { getSourcePictureId, type Prototype } from '../prototype.ts'
import { generateConceptImage } from '../requests.ts'
import { usePrototypeActions, usePrototypeSession, usePrototypeDraft } from '../usePrototype.ts'

/** Lets the user generate a concept image, which shows what the object could look like. */
export function ConceptImageForm() {
  const { busy } = useStudio()
  const [direction, setDirection] = useTextKeptInStudio('concept direction')
  const { createConceptImage, allowNewVariation } = useConceptImageRequest()
  // One of the two is enough to start from, and a typed direction can replace both. A description
  // of only spaces counts as missing, so with no picture and a blank direction the button stays
  // disabled.
  const hasDescriptionOrPicture = usePrototypeDraft(
    (prototype) =>
      Boolean(prototype.design_brief.description?.trim()) || getSourcePictureId(prototype) !== null,
  )
  // `allowNewVariation` sets this ID to null, so its button is disabled after a click until the
  // session holds a concept again.
  const hasConcept = usePrototypeSession(({ conceptFileId }) => conceptFileId !== null)
  return (
    <>
      <TextAreaField
        label="Mockup direction"
        aria-label="3D concept image direction"
        rows={3}
        maxLength={2000}
        placeholder="For example: the whole object in a three-quarter view, on white"
        value={direction}
        onChange={setDirection}
      />
      <HintText>
        If you’ve chosen a target picture, the mockup will be based on it. This creates a picture,
        not an STL.
      </HintText>
      <Toolbar>
        <Button
          tone="primary"
          busy={busy}
          disabled={!hasDescriptionOrPicture && !direction.trim()}
          onClick={() => createConceptImage(direction)}
        >
          Create concept image
        </Button>
        <Button disabled={busy || !hasConcept} onClick={allowNewVariation}>
          New variation
        </Button>
      </Toolbar>
    </>
  )
}

/** Name under which the ID of the latest request is stored. */
const REQUEST_SLOT = 'prototype concept'
const RETRY_HINT =
  'Check My Files first. If you try again without changing anything, you won’t get a duplicate.'

function useConceptImageRequest() {
  const { threadId, model, prefillChat, toast } = useStudio()
  const { runExclusive, itemEditor, session, requestIds } = usePrototypeActions()

  function createConceptImage(direction: string) {
    // Read at the moment of the click, so that the prompt is built from the latest draft and not
    // from the one at the last render.
    const { draft } = itemEditor.store.getState()
    if (!draft) return
    // If no conversation is open yet, ask the assistant for the image instead.
    if (threadId === null) {
      prefillChat(getConceptChatPrompt(draft, direction))
      toast('Continue this image request in chat. Then attach the finished image from My Files.')
      return
    }
    void runExclusive(async () => {
      // Create this check before the first `await`, while the prototype that the request belongs
      // to is still open. If the user has opened another one by the time the picture arrives, its
      // ID must not end up in that session.
      const isSamePrototype = itemEditor.createSameItemCheck()
      const conceptPromise = requestConceptImage(draft, direction, threadId)
      toast('Creating your concept image…', 'info', conceptPromise)
      const conceptFileId = await conceptPromise
      if (!isSamePrototype()) return
      session.setState({ conceptFileId })
      toast(
        'Concept image ready. Review it, then choose Use this design or Create model from this.',
      )
    })
  }

  /** Returns the file ID of the picture. */
  function requestConceptImage(draft: Prototype, direction: string, thread_id: number) {
    const sourcePictureId = getSourcePictureId(draft)
    // The picture ID is added only if there is one: 7 gives `file_id: 7`, while spreading null
    // adds no field at all.
    const body = {
      thread_id,
      selected_model: model,
      prompt: getConceptImagePrompt(draft, direction),
      aspect_ratio: '1:1',
      ...(sourcePictureId && { file_id: sourcePictureId }),
    }
    // The same request for another prototype has to create another picture.
    const workspace_id = itemEditor.store.getState().saved?.id ?? null
    // Only identifies the request; the body that is sent has no `workspace_id`. An unsaved
    // prototype counts as null, so its first save changes this content even if the prompt stays
    // the same.
    const contentForRequestId = { ...body, workspace_id }
    // If the user deletes this picture, the next request creates a new one.
    const getCreatedFile = (fileId: number) => ({ file: fileId })
    const conceptPromise = requestIds.send(
      REQUEST_SLOT,
      contentForRequestId,
      (client_request_id) => generateConceptImage({ ...body, client_request_id }),
      getCreatedFile,
    )
    return appendAdviceToLostResponseError(conceptPromise, RETRY_HINT)
  }

  return {
    createConceptImage,
    /** Without this, the same description returns the existing picture again. */
    allowNewVariation() {
      // Both steps are needed. Releasing the slot lets unchanged content lead to a new picture,
      // and clearing the ID hides the review of the old one. The old file isn't deleted here.
      requestIds.release(REQUEST_SLOT)
      session.setState({ conceptFileId: null })
      toast('Ready for a new image request.')
    },
  }
}
