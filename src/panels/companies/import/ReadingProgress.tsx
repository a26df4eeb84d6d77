import { ImageProgress } from '../../../kit/ui/index.ts'
import type { CatalogReview } from './catalog.ts'

/** How far the service has come with a list that it reads by itself. */
export function ReadingProgress({ review: { progress } }: { review: CatalogReview }) {
  const { completed_files, total_files, added, skipped, unfinished_files } = progress ?? {}
  return (
    <>
      <ImageProgress
        label={
          progress
            ? `Importing menu · ${completed_files} of ${total_files} files processed`
            : 'Reading your catalog…'
        }
      />
      {progress && (
        <p className="qv-company-note">
          {added} added · {skipped} skipped
          {Boolean(unfinished_files) && ` · ${unfinished_files} files need attention`}
        </p>
      )}
      <p className="qv-company-note">
        You can close this panel. Your results will arrive in Quorvin notifications.
      </p>
    </>
  )
}
