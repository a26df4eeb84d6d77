import { Button, ServiceDownload } from '../../../kit/ui/index.ts'
import { getFileDownloadUrl, type ViewedFile } from '../viewedFile.ts'

interface ProblemProps {
  file: ViewedFile
  problem: string
  download?: string
  retry?: (() => void) | undefined
}

/** Why a file can't be shown, with a link for downloading it. */
export const PreviewProblem = ({ file, problem, download, retry }: ProblemProps) => (
  <div className="qv-file-problem" role="status">
    <p>{problem}</p>
    <div>
      <ServiceDownload href={getFileDownloadUrl(file)}>
        {download ?? 'Download the file'}
      </ServiceDownload>
      {retry && (
        <Button tone="quiet" icon="refresh" onClick={retry}>
          Try again
        </Button>
      )}
    </div>
  </div>
)
