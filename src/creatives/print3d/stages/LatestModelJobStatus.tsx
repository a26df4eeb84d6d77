import { Button, HintText, Notice, Spinner, Toolbar } from '../../../kit/ui/index.ts'
import { getCadJobStatusLabel, getDownloadableFiles, isCadJobActive } from '../jobs.ts'
import type { CadJob } from '../requests.ts'
import { usePrototypeSaveState } from '../usePrototype.ts'
import { ModelFileDownloads } from '../versions/ModelFileDownloads.tsx'

interface LatestJobProps {
  job: CadJob
  onDetails: () => void
}

/** Shows whether the latest request for a 3D model is running, has worked or has failed. */
export function LatestModelJobStatus({ job, onDetails }: LatestJobProps) {
  const isActive = isCadJobActive(job)
  const isDone = job.status === 'completed'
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
      {isDone && <UnsavedDraftHint />}
    </div>
  )
}

/**
 * The service adds a finished model to the saved prototype. The draft gets it, too, unless the user
 * has unsaved changes to the shape. This hint is only displayed in that case.
 */
function UnsavedDraftHint() {
  const doesDraftUseSavedModel = usePrototypeSaveState(
    ({ draft, saved }) => draft?.mesh_file_id === saved?.data.mesh_file_id,
  )
  if (doesDraftUseSavedModel) return null
  return (
    <HintText>
      Your unsaved draft was kept. Save or discard it before reloading the completed model.
    </HintText>
  )
}
