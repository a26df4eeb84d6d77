import { useState } from 'react'
import { AnimatedCollapse } from '../../../../kit/motion/index.ts'
import {
  Button,
  CheckboxField,
  HintText,
  ActionError,
  Section,
  SelectField,
  TextAreaField,
  TimeZoneField,
} from '../../../../kit/ui/index.ts'
import { idAsIs, object } from '../../../../lib/read.ts'
import { useSectionForm } from '../workspace/sectionForms.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { GeneratedDraftCard } from './GeneratedDraftCard.tsx'
import { GENERATED_KINDS, NEW_DRAFT, getDraftRequestBody } from './generatedDrafts.ts'
import type { Generation } from './useDraftGeneration.ts'
import './publishing.css'

/** Button that opens and closes the form for generating a draft. */
export const GenerateButton = ({ isOpen, toggleForm }: Generation) => (
  <Button size="small" icon="sparkles" aria-expanded={isOpen} onClick={toggleForm}>
    Create with Quorvin
  </Button>
)

interface GenerateDraftProps extends SectionProps {
  generation: Generation
  /** Called when the draft was saved to the site, if it is of the kind that this section lists. */
  onDraftSaved?: () => void
}

/** The form for generating a draft, and the generated draft. */
export function WebsiteDraftGenerator({ generation, ...props }: GenerateDraftProps) {
  const { isOpen, displayedDraft } = generation
  return (
    <>
      <AnimatedCollapse open={isOpen}>
        <GenerateWebsiteDraftForm {...props} generation={generation} />
      </AnimatedCollapse>
      {displayedDraft.jobId !== null && (
        <GeneratedDraftCard
          key={displayedDraft.jobId}
          {...props}
          jobId={displayedDraft.jobId}
          generation={generation}
        />
      )}
    </>
  )
}

function GenerateWebsiteDraftForm({ connection, toast, forms, generation }: GenerateDraftProps) {
  // This isn't a field of the form, because the sections share the form, but not the kind.
  const [kind, setKind] = useState(generation.kind)
  const [lastSubmittedKind, setLastSubmittedKind] = useState(kind)
  const form = useSectionForm(
    forms,
    'draft',
    { ...NEW_DRAFT, timezone: forms.getDefaultTimeZone() },
    async (values) => {
      const { job_id: jobId } = await connection.create(
        'generate',
        getDraftRequestBody({ ...values, kind }),
        object({ job_id: idAsIs }),
      )
      setLastSubmittedKind(kind)
      generation.showDraft(jobId)
      // The new draft has replaced the previous one below the form. Reload the list of drafts,
      // because the previous one is now only displayed there.
      void connection.refreshes.run()
      toast('Generation started. The finished content will be a draft for you to review.')
    },
  )
  const isImage = kind === 'media'
  return (
    <form className="qv-site-order" aria-label="Create an editable draft" onSubmit={form.submit}>
      <h3>Create an editable draft</h3>
      <SelectField
        label="Content type"
        assistantFieldName="kind"
        options={GENERATED_KINDS}
        disabled={form.saving}
        value={kind}
        onChange={setKind}
      />
      <TextAreaField
        label="What would you like to create?"
        rows={5}
        required
        maxLength={12_000}
        placeholder="Describe the audience, company facts, topic and style. For events, include the exact date, time and venue."
        {...form.field('prompt')}
      />
      {!isImage && (
        <>
          <Section title="Advanced" hidesTitleFromAssistant>
            <TextAreaField
              label="Source pages (one HTTPS URL per line, up to five)"
              rows={2}
              {...form.field('sources')}
            />
            <TimeZoneField label="Timezone" required {...form.field('timezone')} />
          </Section>
          <CheckboxField label="Include a generated image" {...form.field('include_image')} />
        </>
      )}
      <HintText>
        After generation, open the saved draft to choose references, edit images or attach an
        accepted image. Original photos stay unchanged.
      </HintText>
      <ActionError>{form.error}</ActionError>
      <Button
        type="submit"
        tone="primary"
        busy={form.saving}
        // Disable the button while a draft for the same prompt is being generated, because
        // submitting it again would generate the draft twice.
        disabled={generation.isGenerating && !form.dirty && kind === lastSubmittedKind}
      >
        Generate draft
      </Button>
    </form>
  )
}
