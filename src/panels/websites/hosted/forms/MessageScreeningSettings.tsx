import { patchLatestRecord, useForm } from '../../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  FieldGrid,
  HintText,
  NewTabLink,
  Section,
  ActionError,
  TextAreaField,
  useToast,
} from '../../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../../lib/urls.ts'
import { ignoreResponseData } from '../createSiteConnection.ts'
import type { SectionProps } from '../workspace/sections.ts'
import { getFormsAdminUrl, type MessagesResponse, type ScreeningSettings } from './messages.ts'

interface ScreeningSettingsProps extends SectionProps {
  response: MessagesResponse
  /** Loads the current settings from the site. */
  loadLatestSettings: () => Promise<ScreeningSettings>
  onSaved: () => Promise<unknown>
}

/** Settings for the automatic review of new messages. */
export function MessageScreeningSettings(props: ScreeningSettingsProps) {
  const { site, response } = props
  const { options, counts, settings, upgrade_required } = response
  return (
    <Section title="Message screening & lead capture" icon="settings">
      <FieldGrid>
        <HintText>
          Site pre-filter:{' '}
          {options.prefilter
            ? 'On — messages are screened before reaching this inbox.'
            : 'Off — QV can review messages after they reach this inbox.'}
        </HintText>
        <HintText>
          {counts.spam} marked spam · {counts.pending + counts.review} awaiting review on the site.{' '}
          <NewTabLink
            href={parseWebsiteUrl(
              getFormsAdminUrl(site.site_admin_url || `${site.site_url}/admin/`),
            )}
          >
            Open site Forms
          </NewTabLink>
        </HintText>
        {settings && !upgrade_required ? (
          <MessageScreeningForm {...props} settings={settings} />
        ) : (
          <HintText>
            These settings are unavailable for this connected site. Open Site admin to manage form
            messages.
          </HintText>
        )}
      </FieldGrid>
    </Section>
  )
}

function MessageScreeningForm(props: ScreeningSettingsProps & { settings: ScreeningSettings }) {
  const { connection, action, settings, loadLatestSettings, onSaved } = props
  const owner = settings.owner_user_id
  const announce = useToast('screen-reader')
  const form = useForm(getEditableSettings(settings), async (_, changed) => {
    const savedSettings = await patchLatestRecord({
      loadLatest: async () => getEditableSettings(await loadLatestSettings()),
      changes: changed,
      save: async (newSettings) => {
        await connection.update('forms-settings', newSettings, ignoreResponseData)
        return newSettings
      },
    })
    await onSaved()
    announce('Form settings saved.')
    return savedSettings
  })
  return (
    <form className="qv-site-screening" onSubmit={form.submit}>
      <CheckboxField label="Review new inbox messages with QV" {...form.field('ai_enabled')} />
      <CheckboxField
        label="Automatically add confidently identified customer inquiries to Lead Tracker"
        {...form.field('auto_leads')}
      />
      <TextAreaField
        label="What counts as spam or a lead for your business?"
        rows={3}
        maxLength={2000}
        placeholder="Describe your services, genuine inquiries, and unwanted solicitations."
        {...form.field('guidance')}
      />
      <HintText>
        Your Spam / Not spam decisions guide future reviews. Uncertain messages stay for review.
        Automatic leads go to the user who first configured this site’s form screening{' '}
        {owner ? `(user #${owner})` : '(you)'}.
      </HintText>
      <ActionError>{form.error}</ActionError>
      <Button
        type="submit"
        busy={form.saving}
        disabled={action.busy || !(form.dirty || form.saving)}
      >
        Save form settings
      </Button>
    </form>
  )
}

/** Returns the settings that the user can change in this form. */
const getEditableSettings = ({ ai_enabled, auto_leads, guidance }: ScreeningSettings) => ({
  ai_enabled,
  auto_leads,
  guidance,
})
