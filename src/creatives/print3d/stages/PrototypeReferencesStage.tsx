import { useLoad } from '../../../kit/data/index.ts'
import { Button, HintText, Notice, TextAreaField, Toolbar } from '../../../kit/ui/index.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { useTextKeptInStudio } from '../../panel/useTextKeptInStudio.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { MAX_REFERENCES } from '../../references/records.ts'
import { ReferenceUploader } from '../../references/ReferenceUploader.tsx'
import { appendAdviceToLostResponseError } from '../actions.ts'
import { getConceptChatPrompt, getConceptImagePrompt } from '../prompts.ts'
import { getReferenceFileId, type Prototype } from '../prototype.ts'
import { generateConceptImage, loadReferenceFilePolicy } from '../requests.ts'
import {
  usePrintSession,
  usePrototype,
  usePrintEditor,
  usePrototypeSaveState,
} from '../usePrintEditor.ts'
import { ReferencePicture } from './ReferencePicture.tsx'

/**
 * The step of the 3D prototype editor in which the user adds or generates pictures of the object.
 */
export function PrototypeReferencesStage() {
  const { busy, threadId, toast, report } = useStudio()
  const { change, showStage } = usePrintEditor()
  const references = usePrototype((prototype) => prototype.references)
  const selected = usePrototype(getReferenceFileId)
  const policy = useLoad(['prototype references'], loadReferenceFilePolicy, { fromCache: true })
  return (
    <div className="qv-print-stage">
      <div>
        <h3>See the idea before building it.</h3>
        <HintText>
          Attach a picture that shows the whole object exactly as you want it, then choose “Create
          model from this” to use it for the model. Everything else is for planning only.
        </HintText>
      </div>
      {policy.error && (
        <Notice tone="warning" onRetry={() => void policy.reload()}>
          {policy.error}
        </Notice>
      )}
      <ReferenceUploader
        context="cad"
        references={references}
        sourceId={selected}
        busy={busy}
        readOnly={false}
        threadId={threadId}
        policy={policy.data ?? null}
        onBusy={(isBusy) => report('3D & Print', { busy: isBusy })}
        onMessage={toast}
        onChange={({ updateReferences, sourceId }) =>
          change(
            (prototype) => ({
              ...prototype,
              references: updateReferences?.(prototype.references) ?? prototype.references,
              design_brief: {
                ...prototype.design_brief,
                ...(sourceId !== undefined && { reference_file_id: sourceId }),
              },
            }),
            'references',
          )
        }
        onChooseTarget={(file, create) => {
          change((prototype) => getPrototypeWithReferenceFile(prototype, file))
          if (create) showStage('Create STL')
        }}
      />
      <CreativeTaskStep
        title="Make a concept image with Quorvin"
        hint="Try the look before generating a 3D model"
      >
        <ConceptImageForm />
      </CreativeTaskStep>
      <ConceptImageReview />
    </div>
  )
}

const getPrototypeWithReferenceFile = (prototype: Prototype, fileId: number): Prototype => ({
  ...prototype,
  design_brief: {
    ...prototype.design_brief,
    reference_file_id: fileId,
    reference_mode: prototype.design_brief.reference_mode ?? 'match',
    model_mode: 'concept',
  },
})

const SLOT = 'prototype concept'
const RETRY_HINT =
  'Check My Files first. If you try again without changing anything, you won’t get a duplicate.'

function ConceptImageForm() {
  const { busy, threadId, model, ask, toast } = useStudio()
  const { run, editor, session, requestIds } = usePrintEditor()
  const [direction, setDirection] = useTextKeptInStudio('concept direction')
  const selected = usePrototype(getReferenceFileId)
  const hasDescription = usePrototype(({ design_brief }) =>
    Boolean(design_brief.description?.trim()),
  )
  const id = usePrototypeSaveState(({ saved }) => saved?.id ?? null)
  const hasConcept = usePrintSession(({ conceptFileId }) => conceptFileId !== null)
  const createConceptImage = () => {
    const { draft } = editor.store.getState()
    if (!draft) return
    if (threadId === null) {
      ask(getConceptChatPrompt(draft, direction))
      toast('Continue this image request in chat. Then attach the finished image from My Files.')
      return
    }
    void run(async () => {
      const isCurrent = editor.createSameItemCheck()
      const body = {
        thread_id: threadId,
        selected_model: model,
        prompt: getConceptImagePrompt(draft, direction),
        aspect_ratio: '1:1',
        ...(selected && { file_id: selected }),
      }
      const conceptPromise = appendAdviceToLostResponseError(
        requestIds.send(
          SLOT,
          { ...body, workspace_id: id },
          (client_request_id) => generateConceptImage({ ...body, client_request_id }),
          (file) => ({ file }),
        ),
        RETRY_HINT,
      )
      toast('Creating your concept image…', 'info', conceptPromise)
      const conceptFileId = await conceptPromise
      if (!isCurrent()) return
      session.setState({ conceptFileId })
      toast(
        'Concept image ready. Review it, then choose Use this design or Create model from this.',
      )
    })
  }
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
          disabled={!hasDescription && !direction.trim() && !selected}
          onClick={createConceptImage}
        >
          Create concept image
        </Button>
        <Button
          disabled={busy || !hasConcept}
          onClick={() => {
            requestIds.release(SLOT)
            session.setState({ conceptFileId: null })
            toast('Ready for a new image request.')
          }}
        >
          New variation
        </Button>
      </Toolbar>
    </>
  )
}

const APPROVED_NOTES =
  'Approved visual direction for this object. Follow the visible shape and details; confirm hidden features.'
const TOO_MANY_REFERENCES =
  'Remove one reference before adding this concept. The image is kept in My Files.'

function ConceptImageReview() {
  const { busy, toast } = useStudio()
  const { change, showStage, editor } = usePrintEditor()
  const conceptFileId = usePrintSession((session) => session.conceptFileId)
  if (conceptFileId === null) return null
  const applyConceptImage = (shouldCreateModel: boolean) => {
    const currentReferences = editor.store.getState().draft?.references ?? []
    const isAttached = currentReferences.some(({ file_id }) => file_id === conceptFileId)
    if (!isAttached && currentReferences.length >= MAX_REFERENCES)
      return toast(TOO_MANY_REFERENCES, 'error')
    change((prototype) => {
      const selected = getPrototypeWithReferenceFile(prototype, conceptFileId)
      return {
        ...selected,
        design_brief: { ...selected.design_brief, reference_mode: 'match' },
        references: isAttached
          ? currentReferences
          : [...currentReferences, { file_id: conceptFileId, notes: APPROVED_NOTES }],
      }
    })
    if (shouldCreateModel) showStage('Create STL')
  }
  return (
    <section className="qv-print-stage" aria-label="Review your concept">
      <ReferencePicture file={conceptFileId} alt="Generated concept for review" />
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
