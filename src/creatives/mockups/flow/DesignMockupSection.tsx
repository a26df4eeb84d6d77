import { useRunningWorkNames } from '../../../kit/data/index.ts'
import { Button, HintText, Section } from '../../../kit/ui/index.ts'
import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { useExclusiveTabAction } from '../../panel/useExclusiveTabAction.ts'
import { createMockupFromDesign, getMockupCreationKey } from '../createMockupFromDesign.ts'
import { PrototypeFlowEditor } from './PrototypeFlowEditor.tsx'

/** The section of a design where the user turns it into a clickable mockup. */
export default function DesignMockupSection() {
  const { busy, showTab, threadId, model, toast } = useStudio()
  const run = useExclusiveTabAction('Designs')
  const { saved, dirty, isEarlierVersion, title, hasMockup, hasLinkedScreensOrFile } =
    useOpenDesignState((state) => ({
      saved: state.saved,
      dirty: state.dirty,
      isEarlierVersion: state.viewedVersion !== null,
      title: state.document?.title,
      hasMockup: state.document?.interactive !== undefined,
      hasLinkedScreensOrFile: Boolean(state.document?.prototype ?? state.document?.mockup_file_id),
    }))
  // Whether the mockup is being generated. This continues if the user closes and reopens the panel,
  // so it isn't part of the component's state.
  const isGenerating = useRunningWorkNames().includes(getMockupCreationKey(saved?.id ?? 0))
  const openOrCreateMockup = () => {
    if (!saved) return
    if (hasMockup) showTab('Prototypes', { initialId: saved.id })
    else
      void run(async () => {
        const chat = { selected_model: model, thread_id: threadId }
        const { design } = await createMockupFromDesign(saved, `${title} — prototype`, chat)
        showTab('Prototypes', { initialId: design.id })
        toast('Your mockup is ready.', 'success', 'screen-reader')
      })
  }
  const getHint = () => {
    if (isGenerating) return 'Creating a mockup in Web & App MockUps. This may take a few minutes.'
    if (!saved || dirty) return 'Save your design first.'
    return 'Review the generated preview before using it. Previous working versions are retained.'
  }
  return (
    <>
      <CreativeTaskHeader section="Prototype" />
      <div className="qv-mockup-start">
        <h4>Clickable web &amp; app mockup</h4>
        <Button
          tone="primary"
          busy={busy || isGenerating}
          disabled={!saved || dirty || isEarlierVersion}
          onClick={openOrCreateMockup}
        >
          {hasMockup ? 'Open mockup / regenerate' : 'Generate HTML mockup'}
        </Button>
        <HintText>{getHint()}</HintText>
      </div>
      {!hasMockup && (
        <Section
          title="Existing screen links & linked files"
          initiallyOpen={hasLinkedScreensOrFile}
        >
          <PrototypeFlowEditor />
        </Section>
      )}
    </>
  )
}
