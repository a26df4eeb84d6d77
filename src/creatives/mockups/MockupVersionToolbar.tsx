import type { Ref } from 'react'
import { Button, Chip, confirmAction, HintText, Toolbar } from '../../kit/ui/index.ts'
import type { Mockup } from './mockups.ts'
import type { PrototypeRequest } from './mockupWrites.ts'
import type { DisplayedMockup, MockupVersionName } from './useDisplayedMockup.ts'

interface MockupVersionToolbarProps {
  titleRef: Ref<HTMLElement>
  title: string
  /** The latest revision of the design. */
  revision: number
  mockup: Mockup
  displayed: DisplayedMockup
  isGenerating: boolean
  isDisabled: boolean
  onChangeMockup: (change: PrototypeRequest) => void
}

/**
 * Title of a mockup, tabs for its working version (`current`) and its proposed version
 * (`candidate`), and buttons that accept, discard or restore the displayed one.
 *
 * A revision is a saved state of the whole design, including the versions that the mockup had then.
 */
export function MockupVersionToolbar(props: MockupVersionToolbarProps) {
  const { titleRef, title, revision, mockup, displayed, isGenerating, isDisabled, onChangeMockup } =
    props
  const { origin, current, candidate } = mockup
  const { versionName, openedRevision } = displayed

  const renderVersionTab = (tabVersion: MockupVersionName, label: string) => (
    <Chip
      label={label}
      pressed={openedRevision === null && versionName === tabVersion}
      onClick={() => displayed.showVersion(tabVersion)}
    />
  )

  return (
    <Toolbar>
      <header ref={titleRef} className="qv-mockup-title">
        <h3>{title}</h3>
        <HintText>
          {origin === 'chat' ? 'Created in chat' : 'Created from a design'} · Revision{' '}
          {openedRevision ?? revision}
          {isGenerating && ' · Creating new version…'}
        </HintText>
      </header>
      {current && renderVersionTab('current', 'Working version')}
      {candidate && renderVersionTab('candidate', 'Proposed version')}
      <DisplayedVersionActions
        mockup={mockup}
        displayed={displayed}
        isDisabled={isDisabled}
        onChangeMockup={onChangeMockup}
      />
    </Toolbar>
  )
}

type DisplayedVersionActionsProps = Pick<
  MockupVersionToolbarProps,
  'mockup' | 'displayed' | 'isDisabled' | 'onChangeMockup'
>

/** Buttons that restore an earlier revision, or accept or discard the proposed version. */
function DisplayedVersionActions(props: DisplayedVersionActionsProps) {
  const { mockup, displayed, isDisabled, onChangeMockup } = props
  const { versionName, openedRevision } = displayed
  if (openedRevision !== null)
    return (
      <>
        <span>Viewing revision {openedRevision}</span>
        <Button
          size="small"
          tone="primary"
          disabled={isDisabled}
          onClick={() => {
            if (confirmAction(RESTORE_QUESTION))
              onChangeMockup({ action: 'restore', restore_revision: openedRevision })
          }}
        >
          Restore this revision
        </Button>
        <Button size="small" tone="quiet" data-qv-way-back="" onClick={displayed.closeRevision}>
          Back to latest
        </Button>
      </>
    )
  if (versionName === 'current') return null
  return (
    <>
      <Button
        size="small"
        tone="primary"
        disabled={isDisabled}
        onClick={() => onChangeMockup({ action: 'accept' })}
      >
        Use this version
      </Button>
      {mockup.current && (
        <Button
          size="small"
          tone="quiet"
          disabled={isDisabled}
          onClick={() => onChangeMockup({ action: 'discard' })}
        >
          Keep working version
        </Button>
      )}
    </>
  )
}

const RESTORE_QUESTION =
  'Restore this complete snapshot as a new version? All later revisions remain in history.'
