import { Select } from '../../../kit/ui/index.ts'
import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'
import { SaveFirstVersion } from '../../kit/SaveFirstVersion.tsx'
import { useOpenDesignState, useStudio, useStudioCore } from '../../panel/useStudio.ts'
import { openSavedVersion } from '../session/versions.ts'
import { formatVersionDate, versionListEntries } from '../versions/entries.ts'
import { DesignFeedbackRequestSection } from '../tasks/DesignFeedbackRequestSection.tsx'
import DesignReview from './DesignReview.tsx'

/** The "Review" section of a design, with the feedback on the displayed version. */
export default function Review() {
  const { prefillChat, busy } = useStudio()
  const core = useStudioCore()
  const { id, current, viewed, versions, dirty } = useOpenDesignState((state) => ({
    id: state.saved?.id,
    current: state.saved?.revision ?? 0,
    viewed: state.viewedVersion?.revision ?? state.saved?.revision ?? 0,
    versions: state.saved?.revisions,
    dirty: state.dirty,
  }))
  return (
    <>
      <CreativeTaskHeader section="Review" />
      <DesignFeedbackRequestSection />
      {id ? (
        <DesignReview
          key={`${id} ${viewed}`}
          designId={id}
          revision={viewed}
          dirty={dirty}
          onAsk={prefillChat}
          revisionControl={
            <Select
              aria-label="Reviewed version"
              options={versionListEntries(current, versions).map(({ revision, created_at }) => ({
                value: revision,
                label: [`Version ${revision}`, formatVersionDate(created_at)]
                  .filter(Boolean)
                  .join(' · '),
              }))}
              value={viewed}
              disabled={busy || dirty}
              onChange={(revision) =>
                void openSavedVersion(core, revision === current ? null : revision)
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
