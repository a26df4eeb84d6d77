import type { Ref } from 'react'
import { Button, Chip, confirmAction, HintText, Toolbar } from '../../kit/ui/index.ts'
import type { Mockup, PrototypeRequest } from './mockups.ts'
import type { DisplayedMockup, MockupView } from './useDisplayedMockup.ts'

interface MockupVersionToolbarProps {
  titleRef: Ref<HTMLElement>
  title: string
  /** The latest revision of the design. */
  revision: number
  mockup: Mockup
  displayed: DisplayedMockup
  isGenerating: boolean
  isDisabled: boolean
  onRequest: (request: PrototypeRequest) => void
}

/**
 * Title of a mockup, tabs for its accepted and its proposed version, and buttons that accept,
 * discard or restore the displayed one.
 */
export function MockupVersionToolbar(props: MockupVersionToolbarProps) {
  const { titleRef, title, revision, mockup, displayed, isGenerating, isDisabled, onRequest } =
    props
  const { origin, current, candidate } = mockup
  const { view, viewedRevision } = displayed

  const renderViewTab = (tabView: MockupView, label: string) => (
    <Chip
      label={label}
      pressed={viewedRevision === null && view === tabView}
      onClick={() => displayed.showView(tabView)}
    />
  )

  function renderActions() {
    if (viewedRevision !== null)
      return (
        <>
          <span>Viewing revision {viewedRevision}</span>
          <Button
            size="small"
            tone="primary"
            disabled={isDisabled}
            onClick={() => {
              if (confirmAction(RESTORE_QUESTION))
                onRequest({ action: 'restore', restore_revision: viewedRevision })
            }}
          >
            Restore this revision
          </Button>
          <Button size="small" tone="quiet" data-qv-way-back="" onClick={displayed.showLatest}>
            Back to latest
          </Button>
        </>
      )
    if (view === 'current') return null
    return (
      <>
        <Button
          size="small"
          tone="primary"
          disabled={isDisabled}
          onClick={() => onRequest({ action: 'accept' })}
        >
          Use this version
        </Button>
        {current && (
          <Button
            size="small"
            tone="quiet"
            disabled={isDisabled}
            onClick={() => onRequest({ action: 'discard' })}
          >
            Keep working version
          </Button>
        )}
      </>
    )
  }

  return (
    <Toolbar>
      <header ref={titleRef} className="qv-mockup-title">
        <h3>{title}</h3>
        <HintText>
          {origin === 'chat' ? 'Created in chat' : 'Created from a design'} · Revision{' '}
          {viewedRevision ?? revision}
          {isGenerating && ' · Creating new version…'}
        </HintText>
      </header>
      {current && renderViewTab('current', 'Working version')}
      {candidate && renderViewTab('candidate', 'Proposed version')}
      {renderActions()}
    </Toolbar>
  )
}

const RESTORE_QUESTION =
  'Restore this complete snapshot as a new version? All later revisions remain in history.'
