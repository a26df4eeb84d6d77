/*
 * Shows a saved template next to a form that creates a newsletter draft from it. The caller holds
 * the selected audience, while the form holds the subject and the choice of default template, and
 * submitting combines the two in one request. The new draft's id and message then travel through a
 * ref to `onDraftCreated`. The user can also hand a prepared question about the template to
 * `onAsk`, which creates nothing.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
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
import { getWorkAccessButtonProps } from '../desk/viewProps.ts'
import { ViewHeading } from '../desk/ViewHeading.tsx'
import type { Owner } from '../requests.ts'
import { startDraftFromTemplate, type OpenTemplate, type TemplateAudience } from './templates.ts'

/**
 * Derived from the request function, so the ref below keeps matching its result.
 */
type CreatedDraft = Awaited<ReturnType<typeof startDraftFromTemplate>>

interface TemplatePreviewProps {
  template: OpenTemplate
  /** The account and user to whom the new draft belongs. */
  owner: Owner
  /**
   * If empty, a hint replaces the audience field. An audience whose `template_id` equals this
   * template's id is marked as already using it.
   */
  audiences: readonly TemplateAudience[]
  /**
   * If false, the audience, the subject and the checkbox are disabled. The preview, the button for
   * closing it and the planning button don't depend on it.
   */
  canWork: boolean
  /** Id of the selected audience. Empty until the user has selected one. */
  audienceId: string | number
  onAudienceChange: (audienceId: string | number) => void
  /**
   * Receives the complete question, including the template's id and name.
   */
  onAsk: (text: string) => void
  onClose: () => void
  /**
   * Called after the form has been saved, with the id and message from the response.
   */
  onDraftCreated: (draftId: number | string, message: string) => void
}

/** Preview of a template, with the form for a newsletter that uses it. */
export function NewsletterTemplatePreview(props: TemplatePreviewProps) {
  const { template, owner, audiences, audienceId, canWork, onAsk, onClose, onDraftCreated } = props
  const { id, html } = template
  // Used for the heading, the section's label and the announcement. A template with id 12 and no
  // name appears as "Template #12".
  const name = template.name || `Template #${id}`
  const announce = useToast('screen-reader')
  // An effect event reads the current name without being a dependency. The effect below has none,
  // so it runs on mount only, and another template is announced only if the preview is mounted
  // anew.
  const announceOpened = useEffectEvent(() => announce(`${name} is open below.`))
  // Announce the preview, because the focus stays on the template's card, and there may be other
  // cards between them.
  useEffect(() => announceOpened(), [])
  // Kept outside the form, because `onSaved` only receives the form's values.
  const createdDraft = useRef<CreatedDraft | null>(null)
  // The subject starts as the template's own name, not as the fallback above. For a template
  // without a name it is empty, and the user has to enter one. The default template stays
  // unchanged unless the checkbox is ticked.
  const form = useForm(
    { subject: template.name, set_default: false },
    async (values) => {
      // The audience isn't among the form's values, so it is added here as `list_id` next to
      // `subject` and `set_default`. If the request fails, the ref isn't reassigned and the lines
      // below are skipped.
      createdDraft.current = await startDraftFromTemplate(owner, id, {
        list_id: audienceId,
        ...values,
      })
      // Comes after the request, so that whatever reloads on `newsletters` does so once the draft
      // exists.
      emitResourceChanged(['newsletters'])
      return values
    },
    {
      createsRecord: true,
      // Runs after the submit function has stored the draft. The check is needed because the ref
      // starts as null.
      onSaved() {
        const draft = createdDraft.current
        if (draft) onDraftCreated(draft.id, draft.message)
      },
    },
  )
  // An empty string is the value of "Choose an audience", so it counts as no selection. A subject
  // of only spaces doesn't count either.
  const isReady = audienceId !== '' && form.values.subject.trim() !== ''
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
            {audiences.length > 0 ? (
              <SelectField
                label="Audience"
                assistantFieldName="templateAudienceId"
                disabled={!canWork || form.saving}
                value={audienceId}
                onChange={props.onAudienceChange}
                options={[
                  { value: '', label: 'Choose an audience' },
                  ...audiences.map((each) => ({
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
