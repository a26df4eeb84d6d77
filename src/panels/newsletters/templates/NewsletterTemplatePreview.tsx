import { useEffect, useEffectEvent } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  expandAncestorsAndScroll,
  Button,
  CheckboxField,
  FieldGrid,
  HintText,
  HtmlDocumentFrame,
  ActionError,
  SelectField,
  TextField,
  Toolbar,
  useToast,
} from '../../../kit/ui/index.ts'
import { getWorkAccessButtonProps } from '../desk/desk.ts'
import { ViewHeading } from '../desk/ViewHeading.tsx'
import { startDraftFromTemplate, type OpenTemplate, type Templates } from './templates.ts'

type CreatedDraft = Awaited<ReturnType<typeof startDraftFromTemplate>>

interface TemplatePreviewProps {
  template: OpenTemplate
  templates: Templates
  canWork: boolean
  audience: string | number
  onAudience: (audience: string | number) => void
  onAsk: (text: string) => void
  onClose: () => void
  onDraftCreated: (draftId: number | string, message: string) => void
}

/** Preview of a template, with the form for a newsletter that uses it. */
export function NewsletterTemplatePreview(props: TemplatePreviewProps) {
  const { template, templates, canWork, audience, onAudience, onAsk, onClose, onDraftCreated } =
    props
  const { id, html } = template
  const name = template.name || `Template #${id}`
  const announce = useToast('screen-reader')
  const announceOpened = useEffectEvent(() => announce(`${name} is open below.`))
  // Announce the preview, because the focus stays on the template's card, and there may be other
  // cards between them.
  useEffect(() => announceOpened(), [])
  const form = useForm(
    // The created draft is one of the form's values, because `onSaved` only receives these.
    { subject: template.name, set_default: false, createdDraft: null as CreatedDraft | null },
    async ({ subject, set_default }) => {
      const createdDraft = await startDraftFromTemplate(templates, id, {
        list_id: audience,
        subject,
        set_default,
      })
      emitResourceChanged(['newsletters'])
      return { subject, set_default, createdDraft }
    },
    {
      createsRecord: true,
      onSaved: ({ createdDraft }) =>
        createdDraft && onDraftCreated(createdDraft.id, createdDraft.message),
    },
  )
  const isReady = audience !== '' && form.values.subject.trim() !== ''
  return (
    <section
      ref={expandAncestorsAndScroll}
      className="qv-newsletters-open qv-shape-container"
      aria-label={name}
    >
      <ViewHeading
        title={name}
        action={
          <Button size="small" tone="quiet" disabled={form.saving} onClick={onClose}>
            Close preview
          </Button>
        }
      />
      <div className="qv-newsletters-beside">
        <div className="qv-newsletters-paper">
          <HtmlDocumentFrame html={html} title="Saved newsletter template" />
        </div>
        <form onSubmit={form.submit}>
          <FieldGrid>
            {templates.audiences.length > 0 ? (
              <SelectField
                label="Audience"
                assistantFieldName="templateAudienceId"
                disabled={!canWork || form.saving}
                value={audience}
                onChange={onAudience}
                options={[
                  { value: '', label: 'Choose an audience' },
                  ...templates.audiences.map((each) => ({
                    value: each.id,
                    label: `${each.name}${each.template_id === id ? ' · uses this template' : ''}`,
                  })),
                ]}
              />
            ) : (
              <HintText>
                Configure a Mailchimp audience in Quorvin before creating a draft.
              </HintText>
            )}
            <TextField
              {...form.field('subject')}
              label="Email subject"
              maxLength={255}
              disabled={!canWork}
            />
            <CheckboxField
              {...form.field('set_default')}
              label="Use this template for new newsletters to this audience. Existing scheduled issues and programs keep their current design."
              disabled={!canWork}
            />
          </FieldGrid>
          <Toolbar>
            <Button
              type="submit"
              tone="primary"
              busy={form.saving}
              disabled={!isReady}
              {...getWorkAccessButtonProps(canWork)}
            >
              Create newsletter draft
            </Button>
            <Button
              icon="chat"
              onClick={() =>
                onAsk(
                  `Help me plan newsletter content using imported Quorvin email template #${id} (${template.name}). Ask for the audience and campaign if they are not already clear. The template can be selected in Newsletters > Templates.`,
                )
              }
            >
              Plan with Quorvin
            </Button>
          </Toolbar>
          {/* Show the error below the buttons. If it were above them, they would move under the
              pointer when it disappears. */}
          <ActionError>{form.error}</ActionError>
        </form>
      </div>
    </section>
  )
}
