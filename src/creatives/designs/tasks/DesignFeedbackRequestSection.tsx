/*
 * Offers a button that fills the chat with a request to inspect either the current draft or a
 * certain saved revision. Which one it is follows from the state of the open design, as do the
 * texts.
 */
import { Button, HintText, Section } from '../../../kit/ui/index.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'
import { createDraftInspectionPrompt, createDesignVersionInspectionPrompt } from './prompts.ts'
import './feedback.css'

/** A button that asks the assistant to check the rendered pages for design problems. */
export function DesignFeedbackRequestSection() {
  const { prefillChat, busy } = useStudio()
  // An older version on display takes precedence over the saved one. It also means that the
  // request isn't about the draft, even if `dirty` is true.
  const { id, revision, isDraft } = useOpenDesignState(({ saved, viewedVersion, dirty }) => ({
    id: saved?.id,
    revision: viewedVersion?.revision ?? saved?.revision,
    isDraft: dirty && !viewedVersion,
  }))
  // A design that has never been saved lacks an id and a revision to refer to, so it gets the
  // draft prompt too.
  const request =
    isDraft || id === undefined || revision === undefined
      ? createDraftInspectionPrompt(id)
      : createDesignVersionInspectionPrompt(id, revision)
  return (
    <Section
      className="qv-design-feedback"
      collapsible="never"
      title="Visual feedback from Quorvin"
      endContent={
        <Button size="small" disabled={busy} onClick={() => prefillChat(request)}>
          {isDraft ? 'Ask Quorvin to inspect this draft' : 'Ask Quorvin to inspect these pages'}
        </Button>
      }
    >
      <HintText>
        Inspect the actual rendered pages for spacing, typography, contrast and consistency.{' '}
        {isDraft
          ? 'Your current draft can be reviewed without saving it.'
          : 'Feedback is tied to this saved revision.'}
      </HintText>
    </Section>
  )
}
