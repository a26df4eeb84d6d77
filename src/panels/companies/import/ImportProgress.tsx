import { scrollDetailsIntoView } from '../../../kit/motion/index.ts'
import { Hint, ImageProgress } from '../../../kit/ui/index.ts'
import { formatCount, plural } from '../../../lib/text.ts'
import type { CatalogReview } from './catalog.ts'

/** Progress of importing products or services, which the service does in the background. */
export function ImportProgress({ review: { progress } }: { review: CatalogReview }) {
  return (
    <div ref={scrollDetailsIntoView} className="qv-catalog-review">
      <ImageProgress
        label={
          progress
            ? `Importing menu · ${formatCount(progress.completed_files)} of ${plural(progress.total_files, 'file')} processed`
            : 'Reading your catalog…'
        }
      />
      {progress && (
        <Hint>
          {formatCount(progress.added)} added · {formatCount(progress.skipped)} skipped
          {progress.unfinished_files > 0 &&
            ` · ${plural(progress.unfinished_files, 'file needs', 'files need')} attention`}
        </Hint>
      )}
      <Hint>You can close this panel. Your results will arrive in Quorvin notifications.</Hint>
    </div>
  )
}
