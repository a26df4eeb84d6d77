import { Select } from '../../../kit/ui/index.ts'
import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'
import { SaveFirstVersion } from '../../kit/SaveFirstVersion.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { openSavedVersion } from '../session/versions.ts'
import { formatVersionDate, versionListEntries } from '../versions/entries.ts'
import { DesignFeedbackRequestSection } from '../tasks/DesignFeedbackRequestSection.tsx'
import DesignReview from './DesignReview.tsx'

/** The "Review" section of a design, with the feedback on the displayed version. */
export default function ReviewSection() {
  const { prefillChat, busy, core } = useStudio()
  const { id, currentRevision, viewedRevision, versions, dirty } = useOpenDesignState((state) => ({
    id: state.saved?.id,
    currentRevision: state.saved?.revision ?? 0,
    viewedRevision: state.viewedVersion?.revision ?? state.saved?.revision ?? 0,
    versions: state.saved?.revisions,
    dirty: state.dirty,
  }))
  return (
    <>
      <CreativeTaskHeader section="Review" />
      <DesignFeedbackRequestSection />
      {id ? (
        <DesignReview
          key={`${id} ${viewedRevision}`}
          designId={id}
          revision={viewedRevision}
          dirty={dirty}
          onAsk={prefillChat}
          revisionControl={
            <Select
              aria-label="Reviewed version"
              options={versionListEntries(currentRevision, versions).map(
                ({ revision, created_at }) => ({
                  value: revision,
                  label: [`Version ${revision}`, formatVersionDate(created_at)]
                    .filter(Boolean)
                    .join(' · '),
                }),
              )}
              value={viewedRevision}
              disabled={busy || dirty}
              onChange={(revision) =>
                void openSavedVersion(core, revision === currentRevision ? null : revision)
              }
            />
          }
        />
      ) : (
        <SaveFirstVersion section="Review" />
      )}
    </>
  )
}
