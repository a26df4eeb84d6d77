import { useLoad } from '../../../kit/data/index.ts'
import { HintText, Notice } from '../../../kit/ui/index.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { useStudio } from '../../panel/useStudio.ts'
import { ReferenceUploader } from '../../references/ReferenceUploader.tsx'
import { getSourcePictureId, selectSourcePicture } from '../prototype.ts'
import { loadReferenceFilePolicy } from '../requests.ts'
import { usePrototypeDraft, usePrototypeActions } from '../usePrototype.ts'
import { ConceptImageForm } from './ConceptImageForm.tsx'
import { ConceptImageReview } from './ConceptImageReview.tsx'

/**
 * The step of the 3D prototype editor in which the user adds or generates pictures of the object.
 * The model is created from one of them, the source picture.
 */
export function PrototypeReferencesStage() {
  return (
    <div className="qv-print-stage">
      <div>
        <h3>See the idea before building it.</h3>
        <HintText>
          Attach a picture that shows the whole object exactly as you want it, then choose “Create
          model from this” to use it for the model. Everything else is for planning only.
        </HintText>
      </div>
      <PrototypeReferences />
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

function PrototypeReferences() {
  const { busy, threadId, toast, setTabStatus } = useStudio()
  const { change, showStage } = usePrototypeActions()
  const references = usePrototypeDraft((prototype) => prototype.references)
  const sourcePictureId = usePrototypeDraft(getSourcePictureId)
  const policy = useLoad(['prototype references'], loadReferenceFilePolicy, { fromCache: true })
  return (
    <>
      {policy.error && (
        <Notice tone="warning" onRetry={() => void policy.reload()}>
          {policy.error}
        </Notice>
      )}
      <ReferenceUploader
        context="cad"
        references={references}
        sourceId={sourcePictureId}
        busy={busy}
        readOnly={false}
        threadId={threadId}
        policy={policy.data ?? null}
        onBusy={(isBusy) => setTabStatus('3D & Print', { busy: isBusy })}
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
            { undoStep: 'references' },
          )
        }
        onChooseTarget={(fileId, shouldCreateModel) => {
          change((prototype) =>
            selectSourcePicture(
              prototype,
              fileId,
              prototype.design_brief.reference_mode ?? 'match',
            ),
          )
          if (shouldCreateModel) showStage('Create STL')
        }}
      />
    </>
  )
}
