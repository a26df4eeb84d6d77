import { useRef, useState } from 'react'
import { usePanelAdapter } from '../../kit/context/index.ts'
import { useRunningWorkNames } from '../../kit/data/index.ts'
import { getScrollBehavior } from '../../kit/motion/index.ts'
import type { CreativeDesign } from '../document/records.ts'
import { useStudio } from '../panel/useStudio.ts'
import { MockupChangesSection } from './MockupChangesSection.tsx'
import { MockupCodeSection } from './MockupCodeSection.tsx'
import { MockupPreview } from './MockupPreview.tsx'
import { MockupRevisionsSection } from './MockupRevisionsSection.tsx'
import type { Mockup } from './mockups.ts'
import { getMockupChangeKey } from './mockupWrites.ts'
import { MockupVersionToolbar } from './MockupVersionToolbar.tsx'
import { GUIDANCE } from './prompts.ts'
import { useDisplayedMockup } from './useDisplayedMockup.ts'
import { useMockupChangeInstructions } from './useMockupChangeInstructions.ts'
import { useMockupActions } from './useMockupActions.ts'

interface MockupContentProps {
  design: CreativeDesign
  /** The mockup that belongs to `design`. */
  mockup: Mockup
  /** Whether the mockup can't be changed, because designs or brand kits have unsaved changes. */
  isBlockedByUnsavedChanges: boolean
  /** Called with the new revision of the design after each change of the mockup. */
  onChanged: (design: CreativeDesign) => void
}

/**
 * The preview of a mockup, with the sections below it that change, restore or export it.
 *
 * A mockup can have two versions: `current`, the working version, and `candidate`, a proposed one
 * that the user can accept or discard. Each change of either saves a new revision of the design.
 */
export function MockupContent({
  design,
  mockup,
  isBlockedByUnsavedChanges,
  onChanged,
}: MockupContentProps) {
  const { busy: isActionRunning } = useStudio()
  const { id, revision } = design
  const { title } = design.document
  const { current, candidate } = mockup
  // Generating a new version continues if the user closes and reopens the panel. `isActionRunning`
  // is false then, because it only includes actions of the open panel.
  const isGenerating = useRunningWorkNames().includes(getMockupChangeKey(id))
  const isBusy = isGenerating || isActionRunning
  const [lastSelectedScreens, setSelectedScreens] = useState<readonly string[]>([])
  const changeInstructions = useMockupChangeInstructions(id)
  const displayedMockup = useDisplayedMockup(id, mockup)
  const { openedRevision } = displayedMockup
  const screens = (candidate ?? current)?.screens ?? []
  // A new version may no longer contain a screen that was selected before.
  const selectedScreens = lastSelectedScreens.filter((screen) =>
    screens.some((each) => each.id === screen),
  )
  const { changeMockup, openInDesigner } = useMockupActions(design, (changedDesign) => {
    displayedMockup.showProposedVersion()
    setSelectedScreens([])
    onChanged(changedDesign)
  })
  const titleAbovePreviewRef = useRef<HTMLElement>(null)
  usePanelAdapter({
    view: 'Web & App MockUps',
    selected: {
      design_id: id,
      revision,
      title,
      proposed: candidate ? 'yes' : 'no',
      view: displayedMockup.versionName,
      screen_ids: selectedScreens.join(','),
    },
    draft: { instructions: changeInstructions.text },
    dirty: false,
    loading: isBusy,
    guidance: GUIDANCE,
  })

  /** Some buttons below the preview change what it shows, so scroll back to it. */
  const scrollToPreview = () =>
    titleAbovePreviewRef.current?.scrollIntoView({
      behavior: getScrollBehavior(),
      block: 'nearest',
    })

  const openRevisionAndScroll = (revisionToOpen: number) => {
    displayedMockup.openRevision(revisionToOpen)
    scrollToPreview()
  }

  const generateMockupVersion = async () => {
    const hasWorked = await changeMockup({
      action: 'generate',
      replace_candidate: candidate !== null,
      instructions: changeInstructions.text.trim() || DEFAULT_INSTRUCTIONS,
      ...(selectedScreens.length > 0 && { screens: selectedScreens }),
    })
    if (!hasWorked) return
    changeInstructions.clearSentText()
    scrollToPreview()
  }

  return (
    <>
      <MockupVersionToolbar
        titleRef={titleAbovePreviewRef}
        title={title}
        revision={revision}
        mockup={mockup}
        displayed={displayedMockup}
        isGenerating={isGenerating}
        isDisabled={isBusy || isBlockedByUnsavedChanges}
        onChangeMockup={(change) => void changeMockup(change)}
      />
      <MockupPreview design={design} displayed={displayedMockup} />
      <MockupChangesSection
        design={design}
        mockup={mockup}
        changeInstructions={changeInstructions}
        screens={screens}
        selectedScreens={selectedScreens}
        onSelectScreens={setSelectedScreens}
        isGenerating={isGenerating}
        isBlockedByUnsavedChanges={isBlockedByUnsavedChanges}
        isRevisionOpen={openedRevision !== null}
        onOpenInDesigner={() => void openInDesigner()}
        onGenerate={() => void generateMockupVersion()}
      />
      <MockupRevisionsSection
        design={design}
        openedRevision={openedRevision}
        isDisabled={isBusy}
        onOpenRevision={openRevisionAndScroll}
      />
      {current && <MockupCodeSection design={design} />}
    </>
  )
}

/**
 * Used if the user hasn't described any changes. They have usually edited the layout in the
 * Designer, and want the same changes in the mockup.
 */
const DEFAULT_INSTRUCTIONS =
  'Recreate my saved editable layout. Preserve all existing interactions.'
