import { useRef, useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useRunningWorkNames } from '../../kit/data/index.ts'
import { getScrollBehavior } from '../../kit/motion/index.ts'
import {
  Button,
  HintText,
  List,
  Row,
  Section,
  ServiceDownload,
  Toolbar,
} from '../../kit/ui/index.ts'
import { path } from '../../lib/urls.ts'
import { formatVersionDate, versionListEntries } from '../designs/versions/entries.ts'
import type { CreativeDesign } from '../document/records.ts'
import { useStudio } from '../panel/useStudio.ts'
import { MockupChangesSection } from './MockupChangesSection.tsx'
import { MockupPreview } from './MockupPreview.tsx'
import { getMockupRevisionWorkKey, type Mockup } from './mockups.ts'
import { MockupVersionToolbar } from './MockupVersionToolbar.tsx'
import { getMockupCodePrompt, GUIDANCE } from './prompts.ts'
import { useDisplayedMockup } from './useDisplayedMockup.ts'
import { useMockupChangeInstructions } from './useMockupChangeInstructions.ts'
import { useMockupRequests } from './useMockupRequests.ts'

interface MockupContentProps {
  design: CreativeDesign
  /** The mockup that belongs to `design`. */
  mockup: Mockup
  /** Whether the mockup can't be changed, because designs or brand kits have unsaved changes. */
  isBlocked: boolean
  /** Called with the new revision of the design after each change of the mockup. */
  onChanged: (design: CreativeDesign) => void
}

/**
 * The preview of a mockup, with the sections below it that change, restore or export it. A mockup
 * can have two versions: `current`, which the user has accepted, and `candidate`, which is proposed.
 */
export function MockupContent({ design, mockup, isBlocked, onChanged }: MockupContentProps) {
  const { ask, busy: isStudioBusy } = useStudio()
  const { id, revision, document, revisions } = design
  const { title } = document
  const { current, candidate } = mockup
  // Whether a new version is being generated. This continues if the user closes and reopens the
  // panel, so it isn't part of the component's state.
  const isGenerating = useRunningWorkNames().includes(getMockupRevisionWorkKey(id))
  const isBusy = isGenerating || isStudioBusy
  const [selectedScreens, setSelectedScreens] = useState<readonly string[]>([])
  const changeInstructions = useMockupChangeInstructions(id)
  const displayedMockup = useDisplayedMockup(id, mockup)
  const { viewedRevision } = displayedMockup
  const screens = (candidate ?? current)?.screens ?? []
  // A new version may no longer contain a screen that was selected before.
  const screensToUpdate = selectedScreens.filter((screen) =>
    screens.some((each) => each.id === screen),
  )
  const { sendRequest, openInDesigner } = useMockupRequests(design, (changedDesign) => {
    displayedMockup.reset()
    setSelectedScreens([])
    onChanged(changedDesign)
  })
  const titleRef = useRef<HTMLElement>(null)
  usePanelAdapter({
    view: 'Web & App MockUps',
    selected: {
      design_id: id,
      revision,
      title,
      proposed: candidate ? 'yes' : 'no',
      view: displayedMockup.view,
      screen_ids: screensToUpdate.join(','),
    },
    draft: { instructions: changeInstructions.text },
    dirty: false,
    loading: isBusy,
    guidance: GUIDANCE,
  })

  /** Some buttons below the preview change what it shows, so scroll back to it. */
  const scrollToPreview = () =>
    titleRef.current?.scrollIntoView({ behavior: getScrollBehavior(), block: 'nearest' })

  const showRevision = (earlierRevision: number) => {
    displayedMockup.showRevision(earlierRevision)
    scrollToPreview()
  }

  const generateMockupVersion = async () => {
    const hasWorked = await sendRequest({
      action: 'generate',
      replace_candidate: candidate !== null,
      instructions:
        changeInstructions.text.trim() ||
        'Recreate my saved editable layout. Preserve all existing interactions.',
      ...(screensToUpdate.length > 0 && { screens: screensToUpdate }),
    })
    if (!hasWorked) return
    changeInstructions.clearSentText()
    scrollToPreview()
  }

  return (
    <>
      <MockupVersionToolbar
        titleRef={titleRef}
        title={title}
        revision={revision}
        mockup={mockup}
        displayed={displayedMockup}
        isGenerating={isGenerating}
        isDisabled={isBusy || isBlocked}
        onRequest={(request) => void sendRequest(request)}
      />
      <MockupPreview design={design} displayed={displayedMockup} />
      <MockupChangesSection
        design={design}
        mockup={mockup}
        changeInstructions={changeInstructions}
        screens={screens}
        selectedScreens={screensToUpdate}
        onSelectScreens={setSelectedScreens}
        isBusy={isBusy}
        isBlocked={isBlocked}
        isEarlierRevisionShown={viewedRevision !== null}
        onOpenInDesigner={() => void openInDesigner()}
        onGenerate={() => void generateMockupVersion()}
      />
      <Section icon="clock" title="Versions & rollback">
        <List>
          {versionListEntries(revision, revisions).map((entry) => (
            <Row
              key={entry.revision}
              title={`Revision ${entry.revision}`}
              note={[formatVersionDate(entry.created_at), entry.revision === revision && 'latest']
                .filter(Boolean)
                .join(' · ')}
              selected={entry.revision === viewedRevision}
              onOpen={isBusy ? undefined : () => showRevision(entry.revision)}
            />
          ))}
        </List>
      </Section>
      {current && (
        <Section icon="download" title="Code & development handoff">
          <Toolbar>
            <ServiceDownload href={path`/api/creatives/interactive/${id}/download`}>
              Download working HTML
            </ServiceDownload>
            <Button tone="quiet" onClick={() => ask(getMockupCodePrompt(title, id, revision))}>
              Build code with Quorvin
            </Button>
          </Toolbar>
          <HintText>
            HTML includes its styles and scripts. Real authentication, data and services require
            implementation.
          </HintText>
        </Section>
      )}
    </>
  )
}
