import { useState } from 'react'
import { emitResourceChanged, usePanelAdapter } from '../../../kit/context/index.ts'
import { useFlashMessage, useForm, useLoadRecord } from '../../../kit/data/index.ts'
import type { OwnHost, PanelProps } from '../../../kit/panels/index.ts'
import {
  Button,
  InlineConfirmation,
  FieldGrid,
  FormFooter,
  HelpTrigger,
  NumberField,
  PanelFrame,
  RecordOrStatus,
  SecretField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import { BlogFutureImageSettings } from './BlogFutureImageSettings.tsx'
import { PasswordAdvice } from './PasswordAdvice.tsx'
import {
  deleteBlogSite,
  getSiteSettingsFormValues,
  loadBlogSiteSettings,
  updateBlogSiteSettings,
  type SiteSettings,
} from './sites.ts'

interface BlogSiteSettingsPanelProps extends PanelProps {
  host: OwnHost<'blog_edit_site'>
  siteId: number | string | null
}

export default function BlogSiteSettingsPanel(props: BlogSiteSettingsPanelProps) {
  const { host, siteId, ...frame } = props
  const load = useLoadRecord(
    ['blog site', siteId],
    (signal) => loadBlogSiteSettings(siteId ?? 0, signal),
    {
      enabled: siteId !== null,
      reloadOn: ['websites'],
    },
  )
  return (
    <PanelFrame
      {...frame}
      toolGroup="publishing"
      icon="settings"
      title="Site Settings"
      note={load.data?.site_name}
      noteLabel="Panel details"
      closeLabel="Close"
    >
      <RecordOrStatus loadState={load}>
        {(site) => (
          <BlogSiteSettingsForm
            key={site.id}
            site={site}
            onCancel={frame.onClose}
            onDeleted={() => host.goBack()}
          />
        )}
      </RecordOrStatus>
    </PanelFrame>
  )
}

const FORMATS = [
  { value: 'gutenberg', label: 'Gutenberg (Block Editor)' },
  { value: 'html', label: 'Classic HTML' },
] as const
const STATUSES = [
  { value: 'draft', label: 'Draft (review before publishing)' },
  { value: 'publish', label: 'Publish immediately' },
] as const

interface SettingsFormProps {
  site: SiteSettings
  onCancel: () => void
  onDeleted: () => void
}

function BlogSiteSettingsForm({ site, onCancel, onDeleted }: SettingsFormProps) {
  const [savedMessage, flash] = useFlashMessage()
  const [isImageBusy, setImageBusy] = useState(false)
  const [isConfirmingDelete, setConfirmingDelete] = useState(false)
  const form = useForm(getSiteSettingsFormValues(site), async (_, changed) => {
    const saved = await updateBlogSiteSettings(site.id, changed)
    emitResourceChanged(['websites'])
    flash('✓ Saved')
    return saved
  })
  const { field, values, saving } = form
  usePanelAdapter({ view: isConfirmingDelete ? 'site:delete_confirmation' : 'site:settings' })
  return (
    <form noValidate onSubmit={form.submit}>
      <TextField label="Site Name" {...field('site_name')} assistantFieldName="data.site_name" />
      <TextField
        label="Site URL"
        type="url"
        disabled
        beside={<Help title="Site URL">URL cannot be changed after connection</Help>}
        value={site.site_url}
        onChange={doNothing}
        assistantFieldName="data.site_url"
      />
      <SelectField
        label="Content Format"
        options={FORMATS}
        {...field('content_format')}
        assistantFieldName="data.content_format"
      />
      <SelectField
        label="Default Publish Status"
        options={STATUSES}
        {...field('default_status')}
        assistantFieldName="data.default_status"
      />
      <Section title="Writing style & content rules">
        <TextAreaField
          label="Company / Brand Context"
          rows={3}
          placeholder="Describe your business, tone, audience..."
          {...field('company_context')}
          assistantFieldName="data.company_context"
        />
        <TextAreaField
          label="Forbidden Claims / Topics"
          rows={2}
          placeholder="Things the AI should never claim or mention..."
          {...field('forbidden_claims')}
          assistantFieldName="data.forbidden_claims"
        />
        <TextField
          label="Sample Post URL"
          type="url"
          placeholder="https://blog.example.com/our-best-post"
          beside={
            <Help title="Sample Post URL">AI will study this post to match your writing style</Help>
          }
          {...field('sample_post_url')}
          assistantFieldName="data.sample_post_url"
        />
      </Section>
      <BlogFutureImageSettings
        siteId={site.id}
        value={values.images}
        disabled={saving}
        onChange={field('images').onChange}
        onBusyChange={setImageBusy}
      />
      <Section title="Advanced image size">
        <FieldGrid columns={2}>
          <NumberField
            label="Image Width (px)"
            reportsOnBlur
            valueIfEmpty={1200}
            {...field('featured_image_width')}
            assistantFieldName="data.featured_image_width"
          />
          <NumberField
            label="Image Height (px)"
            reportsOnBlur
            valueIfEmpty={630}
            {...field('featured_image_height')}
            assistantFieldName="data.featured_image_height"
          />
        </FieldGrid>
      </Section>
      <Section title="Connection credentials">
        <PasswordAdvice>
          For safer WordPress access, use a dedicated Quorvin WordPress user with the Editor role
          and generate the Application Password from that user’s profile instead of using an admin
          login.
        </PasswordAdvice>
        <SecretField
          label="Update Application Password"
          placeholder="Leave blank to keep current"
          beside={
            <Help title="Update Application Password">Only enter if you need to change it</Help>
          }
          value={values.password}
          onChange={field('password').onChange}
        />
      </Section>
      <FormFooter
        form={form}
        saveLabel="Save Settings"
        canSave={!isImageBusy && !isConfirmingDelete}
        // Hide "Cancel" while the user confirms the deletion, because the confirmation has its own
        // "Cancel" button.
        onCancel={isConfirmingDelete ? undefined : onCancel}
      >
        <InlineConfirmation
          question="Delete this site?"
          confirmLabel="Yes, Delete"
          recordName={site.site_name || site.site_url}
          disabled={saving}
          onOpenChange={setConfirmingDelete}
          onConfirm={async () => {
            await deleteBlogSite(site.id)
            form.discard()
            onDeleted()
            emitResourceChanged(['websites'])
          }}
          trigger={(button) => (
            <Button tone="danger" disabled={saving} {...button}>
              Delete Site
            </Button>
          )}
        />
        <span role="status">{!form.dirty && savedMessage}</span>
      </FormFooter>
    </form>
  )
}

const Help = ({ title, children }: { title: string; children: string }) => (
  <HelpTrigger variant="assistant-help" title={title}>
    <p>{children}</p>
  </HelpTrigger>
)

const doNothing = () => {}
