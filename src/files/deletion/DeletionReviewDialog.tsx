import {
  Button,
  CheckboxField,
  DialogFooter,
  ModalDialog,
  Notice,
  Section,
  Spinner,
  useAnnounceStateChange,
} from '../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../lib/text.ts'
import type { DeletionResult, DeletionReview, DeletionReviewEntry } from './deletionReview.ts'
import { useFileDeletionReview } from './useFileDeletionReview.ts'
import './deletion-review.css'

const MB = 1024 ** 2

interface DeletionReviewDialogProps {
  ids: readonly number[]
  onClose: () => void
  /**
   * Called with the IDs of the deleted files once deleting has ended, even if no file could be
   * deleted.
   */
  onDeleted: (ids: readonly number[]) => void
}

/**
 * Asks for confirmation before files are permanently deleted, and shows what depends on them. Then
 * shows the result for each file.
 */
export function DeletionReviewDialog({ ids, onClose, onDeleted }: DeletionReviewDialogProps) {
  const deletion = useFileDeletionReview(ids, onDeleted)
  const { review, error, results, progress, isDeleting } = deletion
  // Until the files have been checked, this is the number of selected files.
  const deletableFileCount = (review?.deletable ?? ids).length
  useAnnounceStateChange(results, review && results && formatDeletionOutcome(review, results))
  return (
    <ModalDialog
      title={results ? 'Deletion results' : 'Review file deletion'}
      closeLabel="Close deletion review"
      busy={isDeleting}
      onClose={onClose}
    >
      <div className="qv-deletion">
        {error && <Notice tone="error">{error}</Notice>}
        {!review && !error && (
          <output>
            <Spinner /> Checking {formatCountWithNoun(ids.length, 'file')} and their dependencies…
          </output>
        )}
        {review && !results && (
          <DeletionReviewSummary review={review} needsConsent={deletion.needsConsent} />
        )}
        {review && results && <DeletionResults review={review} results={results} />}
        {deletion.needsConsent && !results && (
          <CheckboxField
            label="I understand the listed history or links will lose access to these original files."
            value={deletion.hasConsent}
            disabled={isDeleting}
            onChange={deletion.setConsent}
          />
        )}
        {progress && <output>{progress}</output>}
      </div>
      <DialogFooter>
        {isDeleting ? (
          <Button onClick={deletion.stop}>Stop after this file</Button>
        ) : (
          <Button key={results ? 'done' : 'cancel'} autoFocus={results !== null} onClick={onClose}>
            {results ? 'Done' : 'Cancel'}
          </Button>
        )}
        {error && (
          <Button tone="primary" onClick={deletion.retry}>
            Retry check
          </Button>
        )}
        {!error && !results && (
          <Button
            tone="danger"
            busy={isDeleting}
            disabled={!deletion.canDelete}
            onClick={() => void deletion.deleteAll()}
          >
            Delete {formatCountWithNoun(deletableFileCount, 'file')} permanently
          </Button>
        )}
      </DialogFooter>
    </ModalDialog>
  )
}

function DeletionReviewSummary({
  review,
  needsConsent,
}: {
  review: DeletionReview
  needsConsent: boolean
}) {
  const { deletable, kept, unavailable } = review
  const bytes = deletable.reduce((sum, { size }) => sum + size, 0)
  return (
    <>
      <p>
        <strong>{deletable.length} can be deleted</strong>
        {kept.length > 0 && ` · ${kept.length} in use and protected`}
        {unavailable > 0 && ` · ${unavailable} unavailable`}.
      </p>
      <p>
        Deletion is permanent. It removes the original files, not saved chat discussions or
        summaries. Archive instead if you want to keep the files playable and downloadable.
      </p>
      {kept.length > 0 && (
        <Section title="Files in use — kept" initiallyOpen>
          <Entries entries={kept} getReasons={({ blocked }) => blocked} />
        </Section>
      )}
      {deletable.length > 0 && (
        <Section
          title={`${formatCountWithNoun(deletable.length, 'file')} to delete · ${Math.round((bytes / MB) * 10) / 10} MB`}
          initiallyOpen={needsConsent}
        >
          <Entries entries={deletable} getReasons={({ warnings }) => warnings} />
        </Section>
      )}
    </>
  )
}

function DeletionResults({
  review,
  results,
}: {
  review: DeletionReview
  results: readonly DeletionResult[]
}) {
  return (
    <>
      <p>{formatDeletionOutcome(review, results)}</p>
      <ul className="qv-deletion-entries">
        {results.filter(hasDeletionFailed).map(({ entry, failure }) => (
          <Entry key={entry.id} name={entry.name} reasons={[failure ?? '']} />
        ))}
      </ul>
      <p>
        Creatives history and saved summaries were not deleted. Files that were removed can no
        longer be downloaded or played.
      </p>
    </>
  )
}

const hasDeletionFailed = ({ failure }: DeletionResult) => failure !== null

function formatDeletionOutcome(review: DeletionReview, results: readonly DeletionResult[]): string {
  const failed = results.filter(hasDeletionFailed).length
  const remainingCount =
    review.kept.length + review.unavailable + review.deletable.length - results.length
  return `${results.length - failed} deleted · ${failed} need attention · ${remainingCount} kept or unavailable.`
}

interface EntriesProps {
  entries: readonly DeletionReviewEntry[]
  getReasons: (entry: DeletionReviewEntry) => readonly string[]
}

const Entries = ({ entries, getReasons }: EntriesProps) => (
  <ul className="qv-deletion-entries">
    {entries.map((entry) => (
      <Entry key={entry.id} name={entry.name} reasons={getReasons(entry)} />
    ))}
  </ul>
)

const Entry = ({ name, reasons }: { name: string; reasons: readonly string[] }) => (
  <li>
    <strong>{name}</strong>
    {reasons.map((reason) => (
      <p key={reason}>{reason}</p>
    ))}
  </li>
)
