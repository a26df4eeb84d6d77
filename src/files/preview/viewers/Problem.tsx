import { Button, ServiceDownload } from '../../../kit/ui/index.ts'
import { downloadAddress, type ViewedFile } from '../viewedFile.ts'

interface ProblemProps {
  file: ViewedFile
  problem: string
  download?: string
  retry?: (() => void) | undefined
}

/** Why a file isn't shown, and the way to get it all the same. */
export const Problem = ({ file, problem, download, retry }: ProblemProps) => (
  <div className="qv-file-problem" role="status">
    <p>{problem}</p>
    <div>
      <ServiceDownload href={downloadAddress(file)}>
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
