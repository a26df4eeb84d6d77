import { scrollRecordDetailsIntoView } from '../../../kit/motion/index.ts'
import { HintText, ImageProgress } from '../../../kit/ui/index.ts'
import { formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import type { CatalogReview } from './catalog.ts'

/** Progress of importing products or services, which the service does in the background. */
export function CatalogImportProgress({ review: { progress } }: { review: CatalogReview }) {
  return (
    <div ref={scrollRecordDetailsIntoView} className="qv-catalog-review">
      <ImageProgress
        label={
          progress
            ? `Importing menu · ${formatCount(progress.completed_files)} of ${formatCountWithNoun(progress.total_files, 'file')} processed`
            : 'Reading your catalog…'
        }
      />
      {progress && (
        <HintText>
          {formatCount(progress.added)} added · {formatCount(progress.skipped)} skipped
          {progress.unfinished_files > 0 &&
            ` · ${formatCountWithNoun(progress.unfinished_files, 'file needs', 'files need')} attention`}
        </HintText>
      )}
      <HintText>
        You can close this panel. Your results will arrive in Quorvin notifications.
      </HintText>
    </div>
  )
}
