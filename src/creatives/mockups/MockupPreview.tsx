import { InteractivePreview } from '../../files/index.ts'
import { Notice, Section, Skeleton } from '../../kit/ui/index.ts'
import type { CreativeDesign } from '../document/records.ts'
import { useStudio } from '../panel/useStudio.ts'
import type { DisplayedMockup } from './useDisplayedMockup.ts'

interface MockupPreviewProps {
  design: CreativeDesign
  displayed: DisplayedMockup
}

/** The version of a mockup that the user has chosen, which can be tried out, and its notes. */
export function MockupPreview({ design, displayed }: MockupPreviewProps) {
  const { threadId } = useStudio()
  const { page, versionName, openedRevision, isLoading, error } = displayed
  const revision = openedRevision ?? design.revision
  return (
    <>
      {error && <Notice tone="error">{error}</Notice>}
      {isLoading && (
        <div className="qv-mockup-preview">
          <Skeleton />
        </div>
      )}
      {page && (
        <div className="qv-mockup-preview">
          <InteractivePreview
            // Remount the preview for each version, so that the page restarts and options such as
            // the screen size are reset.
            key={`${revision} ${versionName}`}
            source={page.html}
            title={design.document.title}
            threadId={threadId}
            // This page is already stored in the design, so don't offer to save it.
            managed={{ id: design.id, revision }}
          />
        </div>
      )}
      {page?.note && (
        <Section title="Review notes" className="qv-section-quiet" hidesTitleFromAssistant>
          <p>{page.note}</p>
        </Section>
      )}
    </>
  )
}
