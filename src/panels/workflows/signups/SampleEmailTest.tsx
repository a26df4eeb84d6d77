import { useState, type KeyboardEvent } from 'react'
import { bindFields, useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  DetailList,
  HelpTrigger,
  HintText,
  ActionError,
  Section,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import {
  testWorkflowWithSampleEmail,
  type SampleEmail,
  type SignupDraft,
  type SignupPreview,
} from './signups.ts'

interface SampleTestProps {
  draft: SignupDraft
  preview: SignupPreview | undefined
  onPreview: (preview: SignupPreview | null) => void
}

/** Shows what a signup workflow would do with a sample email, without changing anything. */
export function SampleEmailTest({ draft, preview, onPreview }: SampleTestProps) {
  const [sample, setSample] = useState<SampleEmail>(() => ({
    from: draft.sender,
    subject: draft.newsletter_subject || draft.contact_subject,
    body: '',
  }))
  const action = useActionRunner()
  const testSampleEmailAndShowPreview = () =>
    void action.run('test', async () => onPreview(await testWorkflowWithSampleEmail(draft, sample)))
  const field = bindFields(sample, (part) => {
    setSample((current) => ({ ...current, ...part }))
    // The preview shows what the test has read from the body.
    if ('body' in part) onPreview(null)
  })
  /** Runs the test when the user presses Enter, instead of submitting the surrounding form. */
  const runTestOnEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    testSampleEmailAndShowPreview()
  }
  return (
    <Section title="Test a sample email" hidesTitleFromAssistant>
      <TextField label="Sender" onKeyDown={runTestOnEnter} {...field('from')} />
      <TextField label="Subject" onKeyDown={runTestOnEnter} {...field('subject')} />
      <TextAreaField label="Paste the email body" rows={6} {...field('body')} />
      <div className="qv-signup-helped">
        <Button busy={action.busy} onClick={testSampleEmailAndShowPreview}>
          Test sample
        </Button>
        <HelpTrigger icon="info" label="More information" title="Test sample">
          <p>
            The test reads the supplied example and shows the destination. It does not add a contact
            or send a confirmation email.
          </p>
        </HelpTrigger>
      </div>
      <ActionError>{action.error}</ActionError>
      {preview && (
        <div role="status" className="qv-signup-preview">
          <b>{[preview.visitor.first_name, preview.visitor.last_name].filter(Boolean).join(' ')}</b>
          <p>{[preview.visitor.email, preview.visitor.phone].filter(Boolean).join(' · ')}</p>
          <HintText>
            {preview.action} → {preview.audience}
          </HintText>
          <Section title="Submitted fields" hidesTitleFromAssistant className="qv-section-quiet">
            <DetailList details={Object.entries(preview.visitor.fields)} />
          </Section>
        </div>
      )}
    </Section>
  )
}
