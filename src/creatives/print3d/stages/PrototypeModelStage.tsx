import { useState } from 'react'
import {
  Button,
  confirmAction,
  HelpTrigger,
  HintText,
  Notice,
  RadioField,
  Section,
  SelectField,
  Spinner,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { useSaveItemAndReloadList } from '../../items/useSaveItemAndReloadList.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { appendAdviceToLostResponseError } from '../actions.ts'
import { ModelImportButtons } from '../ModelImportButtons.tsx'
import {
  getCadJobStatusLabel,
  getDownloadableFiles,
  isCadJobActive,
  canRequestModelAgain,
  get3dModelRequestBlockReason,
} from '../jobs.ts'
import type { ImportActions } from '../PrintStudio.tsx'
import {
  convertPrototypeUnits,
  isConceptWithoutModel,
  removePrototypeModel,
  getReferenceFileId,
} from '../prototype.ts'
import { requestModelGeneration, type CadJob } from '../requests.ts'
import type { Jobs } from '../use3dModelJobs.ts'
import { usePreviewMesh } from '../usePreviewMesh.ts'
import {
  usePrintBriefField,
  usePrototype,
  usePrintEditor,
  usePrintState,
} from '../usePrintEditor.ts'
import { ModelFileDownloads } from '../versions/ModelFileDownloads.tsx'
import { StlModelViewer } from '../viewer/StlModelViewer.tsx'
import { PrintBriefTextField } from './PrintBriefTextField.tsx'
import { formatModelSize } from './formatModelSize.ts'
import { ReferencePicture } from './ReferencePicture.tsx'
import { PrototypeShapeForm, UNITS } from './PrototypeShapeForm.tsx'
import { PrintSizeField } from './PrintSizeField.tsx'

/**
 * The step of the 3D prototype editor in which the user generates a 3D model from an image, or
 * imports one.
 */
export function PrototypeModelStage({ imports, jobs }: { imports: ImportActions; jobs: Jobs }) {
  const [detailsRequestCount, setDetailsRequestCount] = useState(0)
  const [latest, ...earlierJobs] = jobs.jobs
  return (
    <div className="qv-print-stage">
      <div>
        <h3>Turn your design into a model.</h3>
        <HintText>
          Choose an image, size and level of detail. Review the result before printing.
        </HintText>
      </div>
      <div className="qv-print-columns">
        <section aria-label="Create your model">
          <h4>Create your model</h4>
          <SelectedReferenceImage />
          <MeshGenerationOptions />
          <Create3dModelButton jobs={jobs} />
          <Section title="Import an existing model" isTitleForAssistant={false}>
            <Toolbar>
              <ModelImportButtons
                imports={imports}
                labels={['Upload model', 'Choose from My Files']}
              />
            </Toolbar>
          </Section>
        </section>
        <section aria-label="Print geometry preview">
          <h4>Print geometry preview</h4>
          <ModelPreview />
          {jobs.error && (
            <Notice tone="error">
              Could not refresh model status. Your saved request may still be running. {jobs.error}
            </Notice>
          )}
          {latest && (
            <LatestModelJobStatus
              job={latest}
              onDetails={() => setDetailsRequestCount((count) => count + 1)}
            />
          )}
        </section>
      </div>
      <Section
        title="Fine detail, measurements & model controls"
        hint="Planning notes and controls for existing models"
        openRequest={detailsRequestCount}
      >
        <FineDetailNotesFields />
      </Section>
      {earlierJobs.length > 0 && (
        <Section
          title="Previous model requests"
          hint="Downloads and results from earlier attempts"
          isTitleForAssistant={false}
        >
          {earlierJobs.map((job) => (
            <div key={job.id}>
              <strong>{getCadJobStatusLabel(job)}</strong> · Version{' '}
              {job.result?.revision ?? job.revision}
              <p>{job.message}</p>
              <ModelFileDownloads files={getDownloadableFiles(job)} />
            </div>
          ))}
        </Section>
      )}
    </div>
  )
}

function SelectedReferenceImage() {
  const { busy } = useStudio()
  const { showStage } = usePrintEditor()
  const selected = usePrototype(getReferenceFileId)
  const openReferencesStage = () => showStage('References & mockups')
  return (
    <>
      {selected ? (
        <>
          <ReferencePicture file={selected} alt="Selected target object" />
          <Toolbar>
            <span>Selected reference</span>
            <Button size="small" tone="quiet" disabled={busy} onClick={openReferencesStage}>
              Change picture
            </Button>
          </Toolbar>
        </>
      ) : (
        <div>
          <Button disabled={busy} icon="add" onClick={openReferencesStage}>
            Choose a reference image
          </Button>
        </div>
      )}
      <HintText>
        Use one whole object in the image. A sheet of several views can create several objects.
      </HintText>
    </>
  )
}

const MATCHING = [
  { value: 'match', label: 'Match this object closely' },
  { value: 'adapt', label: 'Make the changes in my brief' },
  { value: 'inspiration', label: 'Use it as inspiration' },
] as const
const FORMATS = [
  { value: 'stl', label: 'STL — for 3D printing' },
  { value: 'glb', label: 'GLB — textured color model' },
  { value: 'both', label: 'Both — print file + color model' },
] as const
const DETAIL = [
  { value: 'draft', label: 'Draft model', help: 'Smaller file · reduced surface detail' },
  { value: 'high', label: 'High detail', help: 'Finer surfaces · larger file' },
] as const

function MeshGenerationOptions() {
  const [matching = 'match', setMatching] = usePrintBriefField('reference_mode')
  const [format = 'stl', setFormat] = usePrintBriefField('output_format')
  const [quality = 'draft', setQuality] = usePrintBriefField('mesh_quality')
  return (
    <>
      <SelectField
        label="Use this reference"
        aria-label="3D reference matching"
        value={matching}
        options={MATCHING}
        onChange={setMatching}
      />
      <PrintSizeField
        name="target_height_mm"
        label="Object height (mm)"
        placeholder="For example: 100"
        beside={
          <HelpTrigger title="Object height & scale">
            <p>
              This is the height of the whole object, not your printer’s build space. Its width,
              depth and details scale with it. It doesn’t set exact holes, clearances or fit.
            </p>
          </HelpTrigger>
        }
      />
      <SelectField
        label="Download format"
        aria-label="Model download format"
        value={format}
        options={FORMATS}
        onChange={setFormat}
      />
      {format !== 'stl' && <HintText>Your GLB download includes color.</HintText>}
      <RadioField label="Model detail" value={quality} options={DETAIL} onChange={setQuality} />
      <Toolbar>
        <HelpTrigger title="Choosing model detail" buttonText="Learn more">
          <p>
            Draft models have about 200,000 triangles. High detail keeps the full mesh, but the file
            is larger and takes longer to load. Your choice applies to the next model you create.
            New prototypes start with high detail. Older ones use draft until you change them.
          </p>
          <p>
            STL files store shape, not color. If you need details that depend on color, choose GLB
            or both. The preview shows the STL without color, and print repairs apply to the STL,
            not the GLB.
          </p>
        </HelpTrigger>
      </Toolbar>
    </>
  )
}

const RETRY_HINT = 'Check the status below before retrying. Retrying keeps this request’s identity.'

function Create3dModelButton({ jobs }: { jobs: Jobs }) {
  const { busy, threadId, model } = useStudio()
  const { run, editor, ids, session } = usePrintEditor()
  const [isSending, setSending] = useState(false)
  const brief = usePrototype(({ design_brief }) => design_brief)
  const isSaved = usePrintState(({ saved }) => saved !== null)
  const hasModel = usePrototype(({ mesh_file_id }) => Boolean(mesh_file_id))
  const [latest] = jobs.jobs
  const isRetry = canRequestModelAgain(latest)
  const reason = get3dModelRequestBlockReason({
    busy,
    brief,
    threadId,
    isSaved,
    jobs: jobs.jobs,
    areJobsKnown: jobs.areKnown,
    hasCheckFailed: jobs.error !== null,
    isAvailable: jobs.isAvailable,
  })
  const save = useSaveItemAndReloadList(editor)
  const createPrototypeModel = () =>
    void run(async () => {
      setSending(true)
      const { id, revision } = await save()
      const body = {
        workspace_id: id,
        expected_revision: revision,
        thread_id: threadId,
        selected_model: model,
      }
      // Include the ID of the latest request for a model. Otherwise, a new attempt with the same
      // settings would be mistaken for a retry of that request.
      const attempt = { ...body, after: latest?.id ?? null }
      const job = await appendAdviceToLostResponseError(
        ids.send('prototype model', attempt, (client_request_id) =>
          requestModelGeneration({ ...body, client_request_id }),
        ),
        RETRY_HINT,
      )
      session.setState({ requestedJob: job })
    }).finally(() => setSending(false))
  const label = isRetry
    ? 'Retry model generation'
    : hasModel
      ? 'Create a revised model'
      : 'Create model'
  const readyMessage = isRetry
    ? 'Ready to retry with your latest saved changes.'
    : 'Ready. Your changes will be saved before generation.'
  return (
    <>
      <p role="status">{isSending ? 'Sending your model request…' : (reason ?? readyMessage)}</p>
      <Toolbar>
        <Button
          tone="primary"
          disabled={reason !== null}
          title={reason ?? undefined}
          onClick={createPrototypeModel}
        >
          {jobs.jobs.some(isCadJobActive) ? 'Creating model…' : label}
        </Button>
        <HelpTrigger title="What happens when you create a model">
          <p>
            Quorvin builds the model from the picture you chose and may repair the surface once.
            Other references and notes are for planning only.
          </p>
          <p>
            You can follow the progress here or in the conversation. Depending on your notification
            settings, you may also get an alert or email when it’s done. Each model is a new
            request, so change the picture before you create another one.
          </p>
        </HelpTrigger>
      </Toolbar>
    </>
  )
}

function ModelPreview() {
  const prototype = usePrototype((now) => now)
  const hasGeometry = !isConceptWithoutModel(prototype)
  const { mesh, loading, message, retry } = usePreviewMesh(prototype, hasGeometry)
  return (
    <>
      {!hasGeometry && (
        <div className="qv-print-empty">
          <strong>Your model will appear here</strong>
          <HintText>Choose your reference and settings, then create your model.</HintText>
        </div>
      )}
      {mesh && <StlModelViewer mesh={mesh} />}
      {mesh && !loading && (
        <p>
          {formatModelSize(mesh)} · {formatCountWithNoun(mesh.proof.triangles, 'triangle')}
        </p>
      )}
      {message &&
        (loading ? (
          <p role="status">{message}</p>
        ) : (
          <Notice tone="error" onRetry={retry}>
            {message}
          </Notice>
        ))}
      <HintText>
        Preview shows the existing model. New settings apply to the next generation.
      </HintText>
    </>
  )
}

interface LatestJobProps {
  job: CadJob
  onDetails: () => void
}

function LatestModelJobStatus({ job, onDetails }: LatestJobProps) {
  const isActive = isCadJobActive(job)
  const isDone = job.status === 'completed'
  /**
   * Whether the new model is finished but not displayed yet, because the user has unsaved changes
   * to the prototype's shape.
   */
  const isHidden = usePrintState(
    ({ draft, saved }) => isDone && draft?.mesh_file_id !== saved?.data.mesh_file_id,
  )
  if (!isActive && !isDone)
    return (
      <Notice tone={job.status === 'failed' ? 'error' : 'warning'}>
        <strong>{getCadJobStatusLabel(job)}</strong>
        {job.message && <p>{job.message}</p>}
        <ModelFileDownloads files={getDownloadableFiles(job)} />
        <Toolbar>
          <Button size="small" onClick={onDetails}>
            Review details
          </Button>
        </Toolbar>
      </Notice>
    )
  return (
    <div role="status" className="qv-print-stage">
      <strong>
        {isActive && <Spinner />} {getCadJobStatusLabel(job)}
      </strong>
      {job.message && <p>{job.message}</p>}
      <ModelFileDownloads files={getDownloadableFiles(job)} />
      {isActive && <HintText>You can close this panel while it runs.</HintText>}
      {isHidden && (
        <HintText>
          Your unsaved draft was kept. Save or discard it before reloading the completed model.
        </HintText>
      )}
    </div>
  )
}

const REMOVE_MODEL_QUESTION =
  'Return this draft to its simple starting shape? The original STL stays in Files.'

function FineDetailNotesFields() {
  const { busy } = useStudio()
  const { change } = usePrintEditor()
  const { hasModel, hasNothing, units } = usePrototype((prototype) => ({
    hasModel: Boolean(prototype.mesh_file_id),
    hasNothing: isConceptWithoutModel(prototype),
    units: prototype.units,
  }))
  return (
    <div className="qv-print-stage">
      <Toolbar>
        <span>
          Planning notes help refine your concept image. They do not directly change the mesh.
        </span>
        <HelpTrigger title="How fine-detail notes are used">
          <p>
            Go over the notes with Quorvin, then create and choose a new concept image before you
            request another model. Exact holes, clearances, and moving parts need separate CAD work.
          </p>
        </HelpTrigger>
      </Toolbar>
      <PrintBriefTextField
        name="model_scale"
        label="Scale, if known"
        limit={190}
        placeholder="For example: 1:24, or 180 mm tall"
      />
      <PrintBriefTextField
        name="detail_notes"
        label="Small details to include"
        limit={2000}
        rows={3}
        placeholder="For example: rivets along the edge, a raised logo"
      />
      <PrintBriefTextField
        name="fit"
        label="Measured dimensions & fit"
        limit={2000}
        rows={3}
        placeholder="For example: the opening measures 42 mm"
      />
      <PrintBriefTextField
        name="connections"
        label="Connections, separate pieces or moving parts"
        limit={2000}
        rows={2}
        placeholder="For example: the lid comes off"
      />
      <PrintBriefTextField
        name="revision_notes"
        label="Answer a question or describe the next change"
        limit={2000}
        rows={3}
        placeholder="For example: make the base wider"
      />
      {hasNothing && (
        <HintText>
          No mesh exists yet, so there are no model coordinates to edit. Use the fields above to
          guide creation, or choose a simple editable shape in Design.
        </HintText>
      )}
      {hasModel && (
        <section className="qv-print-stage" aria-label="Custom STL">
          <h4>Custom STL</h4>
          <HintText>
            These dimensions come from the attached mesh. The simple-shape controls don’t change it.
          </HintText>
          <SelectField
            label="STL coordinate units"
            value={units}
            options={UNITS}
            onChange={(next) => change((prototype) => convertPrototypeUnits(prototype, next))}
            help="STL files have no unit metadata. Select the units used by the source; changing this selection changes the interpreted physical size."
          />
          <div>
            <Button
              size="small"
              disabled={busy}
              onClick={() => {
                if (confirmAction(REMOVE_MODEL_QUESTION)) change(removePrototypeModel)
              }}
            >
              Use a simple starting shape instead
            </Button>
          </div>
        </section>
      )}
      {!hasModel && !hasNothing && <PrototypeShapeForm />}
    </div>
  )
}
