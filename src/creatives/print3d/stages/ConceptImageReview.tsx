/*
 * Shows the picture that `conceptFileId` in the session points to, and renders nothing while that
 * is null. Accepting it changes the draft in one step: the picture becomes the source of the 3D
 * model and is also listed among the references. The two buttons differ only in whether the next
 * stage is then shown.
 */
import { Button, HintText, Toolbar } from '../../../kit/ui/index.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { MAX_REFERENCES } from '../../references/records.ts'
import { selectSourcePicture } from '../prototype.ts'
import { usePrototypeActions, usePrototypeDraft, usePrototypeSession } from '../usePrototype.ts'
import { ReferencePicture } from './ReferencePicture.tsx'

/** Shows the generated concept image. The user can then create the 3D model from it. */
export function ConceptImageReview() {
  const { busy, toast } = useStudio()
  const { change, showStage } = usePrototypeActions()
  const references = usePrototypeDraft((prototype) => prototype.references)
  const conceptFileId = usePrototypeSession((session) => session.conceptFileId)
  if (conceptFileId === null) return null

  const applyConceptImage = (shouldCreateModel: boolean) => {
    // A picture that is already attached isn't added twice, and the limit doesn't apply to it. So
    // accepting the same concept again works even with a full list.
    const isAttached = references.some(({ file_id }) => file_id === conceptFileId)
    if (!isAttached && references.length >= MAX_REFERENCES)
      return toast(TOO_MANY_REFERENCES, 'error')
    const conceptReference = { file_id: conceptFileId, notes: APPROVED_NOTES }
    // `references` has to follow the spread, which would otherwise put the old list back.
    change((prototype) => ({
      // The user has approved exactly this look, so the model has to match it.
      ...selectSourcePicture(prototype, conceptFileId, 'match'),
      references: isAttached ? prototype.references : [...prototype.references, conceptReference],
    }))
    // This only switches the stage. No model is requested here.
    if (shouldCreateModel) showStage('Create STL')
  }

  return (
    <section className="qv-print-stage" aria-label="Review your concept">
      <ReferencePicture fileId={conceptFileId} alt="Generated concept for review" />
      <strong>Review your concept</strong>
      <HintText>Check the shape and details before asking for a model.</HintText>
      <Toolbar>
        <Button disabled={busy} onClick={() => applyConceptImage(false)}>
          Use this design
        </Button>
        <Button tone="primary" disabled={busy} onClick={() => applyConceptImage(true)}>
          Create model from this
        </Button>
      </Toolbar>
    </section>
  )
}

/**
 * Stored with a newly added reference. A picture that was attached before keeps its own notes.
 */
const APPROVED_NOTES =
  'Approved visual direction for this object. Follow the visible shape and details; confirm hidden features.'
const TOO_MANY_REFERENCES =
  'Remove one reference before adding this concept. The image is kept in My Files.'
