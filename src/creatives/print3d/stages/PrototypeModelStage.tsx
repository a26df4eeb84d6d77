/*
 * Brings together what is needed to get a model: the source picture and settings on one side, the
 * preview and the latest request on the other. The parent owns the imports and the list of model
 * jobs and passes them in, while the picture and the preview come from the shared draft. The job
 * list is split into the latest job, which gets a detailed status, and the earlier ones, which are
 * listed below. The only local state is a counter that opens the section for fine details.
 */
import { useState } from 'react'
import { Button, HintText, Notice, Section, Toolbar } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { ModelImportButtons } from '../ModelImportButtons.tsx'
import { getCadJobStatusLabel, getDownloadableFiles } from '../jobs.ts'
import type { PrototypeImport } from '../usePrototypeImport.ts'
import { isConceptWithoutModel, getSourcePictureId } from '../prototype.ts'
import type { ModelJobs } from '../use3dModelJobs.ts'
import { usePreviewMesh } from '../usePreviewMesh.ts'
import { usePrototypeDraft, usePrototypeActions } from '../usePrototype.ts'
import { ModelFileDownloads } from '../versions/ModelFileDownloads.tsx'
import { StlModelViewer } from '../viewer/StlModelViewer.tsx'
import { formatModelSize } from './formatModelSize.ts'
import { PreviewMeshStatus } from './PreviewMeshStatus.tsx'
import { ReferencePicture } from './ReferencePicture.tsx'
import { Create3dModelButton } from './Create3dModelButton.tsx'
import { MeshGenerationOptions } from './MeshGenerationOptions.tsx'
import { LatestModelJobStatus } from './LatestModelJobStatus.tsx'
import { FineDetailFields } from './FineDetailFields.tsx'

/**
 * Both objects come from the parent. This stage hands `imports` to the import buttons and
 * `modelJobs` to the create button, and itself reads only the `list` and `error` of the jobs.
 */
interface ModelStageProps {
  imports: PrototypeImport
  modelJobs: ModelJobs
}

/**
 * The step of the 3D prototype editor in which the user generates a 3D model from an image, or
 * imports one.
 */
export function PrototypeModelStage({ imports, modelJobs }: ModelStageProps) {
  // Relies on the list having the newest job first. Jobs C, B and A give C as the latest and `[B,
  // A]` as the earlier ones. An empty list gives `undefined` and `[]`, so neither the status nor
  // the section for previous requests is shown. An earlier job displays the revision of its
  // result, or its own if there is none: 5 for a result with revision 5 from a job with revision
  // 4.
  const [latestJob, ...earlierJobs] = modelJobs.list
  // Each increase expands the section for fine details, and scrolls to it.
  const [detailsOpenRequest, setDetailsOpenRequest] = useState(0)
  // A counter gives a new value with each click: 0, 1, 2. A boolean would stay `true` after the
  // first click, so a second one couldn't signal anything if the user had closed the section in
  // the meantime.
  const openDetails = () => setDetailsOpenRequest((request) => request + 1)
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
          <SourcePicture />
          <MeshGenerationOptions />
          <Create3dModelButton modelJobs={modelJobs} />
          <Section title="Import an existing model" hidesTitleFromAssistant>
            <Toolbar>
              <ModelImportButtons
                imports={imports}
                uploadLabel="Upload model"
                myFilesLabel="Choose from My Files"
              />
            </Toolbar>
          </Section>
        </section>
        <section aria-label="Print geometry preview">
          <h4>Print geometry preview</h4>
          <ModelPreview />
          {modelJobs.error && (
            <Notice tone="error">
              Could not refresh model status. Your saved request may still be running.{' '}
              {modelJobs.error}
            </Notice>
          )}
          {latestJob && <LatestModelJobStatus job={latestJob} onDetails={openDetails} />}
        </section>
      </div>
      <Section
        title="Fine detail, measurements & model controls"
        hint="Planning notes and controls for existing models"
        openSignal={detailsOpenRequest}
      >
        <FineDetailFields />
      </Section>
      {earlierJobs.length > 0 && (
        <Section
          title="Previous model requests"
          hint="Downloads and results from earlier attempts"
          hidesTitleFromAssistant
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

/**
 * Shows the picture that the draft selects for generation, or a button to choose one. In both
 * cases the choice itself is made in the stage "References & mockups", so nothing is changed here.
 */
function SourcePicture() {
  const { busy } = useStudio()
  const { showStage } = usePrototypeActions()
  const sourcePictureId = usePrototypeDraft(getSourcePictureId)
  const openReferencesStage = () => showStage('References & mockups')
  return (
    <>
      {sourcePictureId ? (
        <>
          <ReferencePicture fileId={sourcePictureId} alt="Selected target object" />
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

/**
 * Shows the model of the current draft, or an empty state if the draft is only a concept. The
 * mesh, its measurements and the loading status are separate conditions, because a mesh can be on
 * display while another one loads.
 */
function ModelPreview() {
  const prototype = usePrototypeDraft((prototype) => prototype)
  const isConcept = isConceptWithoutModel(prototype)
  // The hook is called even for a concept, since React requires the same hooks in the same order
  // on each render. The second argument tells it whether there is a model to load.
  const previewMesh = usePreviewMesh(prototype, !isConcept)
  // During a reload, `mesh` can still be the previous one. The viewer keeps showing it, but the
  // line with its size and triangle count is hidden until `loading` ends, so that old numbers
  // aren't taken for those of the new model.
  const { mesh, loading } = previewMesh
  return (
    <>
      {isConcept && (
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
      <PreviewMeshStatus {...previewMesh} />
      <HintText>
        Preview shows the existing model. New settings apply to the next generation.
      </HintText>
    </>
  )
}
