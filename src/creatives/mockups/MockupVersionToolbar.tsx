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
 * Title of a mockup, tabs for its working version (`current`) and its proposed version
 * (`candidate`), and buttons that accept, discard or restore the displayed one.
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
      <DisplayedVersionActions
        mockup={mockup}
        displayed={displayed}
        isDisabled={isDisabled}
        onRequest={onRequest}
      />
    </Toolbar>
  )
}

type DisplayedVersionActionsProps = Pick<
  MockupVersionToolbarProps,
  'mockup' | 'displayed' | 'isDisabled' | 'onRequest'
>

/** Buttons that restore an earlier revision, or accept or discard the proposed version. */
function DisplayedVersionActions(props: DisplayedVersionActionsProps) {
  const { mockup, displayed, isDisabled, onRequest } = props
  const { view, viewedRevision } = displayed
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
      {mockup.current && (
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

const RESTORE_QUESTION =
  'Restore this complete snapshot as a new version? All later revisions remain in history.'
