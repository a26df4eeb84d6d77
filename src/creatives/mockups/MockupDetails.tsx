import { useLoad } from '../../kit/data/index.ts'
import { Button, Notice, RecordOrStatus, Toolbar } from '../../kit/ui/index.ts'
import { loadDesign } from '../designs/session/designRequests.ts'
import type { CreativeDesign } from '../document/records.ts'
import { BackToList } from '../kit/BackToList.tsx'
import { useStudio } from '../panel/useStudio.ts'
import { MockupContent } from './MockupContent.tsx'
import { getMockup } from './mockups.ts'

interface MockupDetailsProps {
  id: number
  /** Title of the mockup, if it is known before the mockup has loaded. */
  title?: string
  /** Whether the mockup can't be changed, because designs or brand kits have unsaved changes. */
  isBlockedByUnsavedChanges: boolean
  onClose: () => void
}

/** Shows a clickable mockup, which the user can try, change, accept and roll back. */
export function MockupDetails(props: MockupDetailsProps) {
  const { id, title = 'Web & App MockUps', isBlockedByUnsavedChanges, onClose } = props
  const { busy, openDesign } = useStudio()
  const load = useLoad(['mockup', id], () => loadDesign(id), { reloadOn: ['creatives'] })

  const showChangedDesign = (changedDesign: CreativeDesign) => {
    load.setData(() => changedDesign)
    // The response to a change may not contain the list of revisions.
    void load.reload()
  }

  return (
    <section className="qv-mockups" aria-label={title}>
      <Toolbar>
        <BackToList disabled={busy} onClick={onClose}>
          All mockups
        </BackToList>
        <Button
          size="small"
          tone="quiet"
          icon="refresh"
          busy={load.refreshing}
          onClick={() => void load.reload()}
        >
          Refresh
        </Button>
      </Toolbar>
      <RecordOrStatus loadState={load}>
        {(design) => {
          if (design.archived)
            return <Notice>This mockup is archived. Restore it in Designs to edit it.</Notice>
          const mockup = getMockup(design.document)
          if (mockup)
            return (
              <MockupContent
                design={design}
                mockup={mockup}
                isBlockedByUnsavedChanges={isBlockedByUnsavedChanges}
                onChanged={showChangedDesign}
              />
            )
          return (
            <>
              <Notice>This design has no saved prototype. Open it in Designs to create one.</Notice>
              <div>
                <Button
                  onClick={() => void openDesign(id, { section: 'Prototype', interactive: true })}
                >
                  Open in Designs
                </Button>
              </div>
            </>
          )
        }}
      </RecordOrStatus>
    </section>
  )
}
