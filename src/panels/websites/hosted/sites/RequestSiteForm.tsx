import type { KeptForm } from '../../../../kit/context/index.ts'
import { useForm } from '../../../../kit/data/index.ts'
import {
  Button,
  FieldGrid,
  SelectFilesButton,
  ActionError,
  SelectField,
  TextAreaField,
  TextField,
  useToast,
} from '../../../../kit/ui/index.ts'
import { NEW_SITE, requestNewWebsite, type NewSite, type Templates } from './hostedSites.ts'

interface RequestSiteProps {
  templates: Templates
  /** Keeps the input while the form is unmounted, until the request is sent. */
  keptForm: KeptForm
  onRequested: () => unknown
}

const NAME_AND_EMAIL_REQUIRED = 'Business name and contact email are required.'
const LOGO_KINDS = 'image/jpeg,image/png,image/webp,image/gif,image/svg+xml'

/** Form to request a new website. */
export function RequestSiteForm({ templates, keptForm, onRequested }: RequestSiteProps) {
  const toast = useToast(Infinity)
  const form = useForm(
    NEW_SITE,
    async (site) => {
      await requestNewWebsite(site)
      toast(
        'Request submitted. Lanthorn Works will provision the Quorvin Site and connect it to your account.',
      )
      void onRequested()
      // Empty the form.
      return NEW_SITE
    },
    {
      createsRecord: true,
      keptForm,
      checks: {
        business_name: NAME_AND_EMAIL_REQUIRED,
        // If both are missing, only show the message below the name.
        contact_email: (email, { business_name }) =>
          Boolean(business_name.trim()) && !email.trim() && NAME_AND_EMAIL_REQUIRED,
        requested_pages: (pages) =>
          !pages.trim() && 'Please list the pages they would like on the site.',
      },
    },
  )
  const getFieldProps = <Name extends keyof NewSite>(name: Name) => ({
    ...form.field(name),
    assistantFieldName: `form.${name}`,
  })
  const options = Object.entries(templates).map(([value, { label }]) => ({
    value,
    label: label || value,
  }))
  const { logo } = form.values
  return (
    <div role="group" aria-label="Request a website">
      <FieldGrid columns={2}>
        <TextField
          label="Business name"
          required
          placeholder="Harbor Lane Plumbing"
          {...getFieldProps('business_name')}
        />
        <TextField
          label="Desired site URL/domain"
          placeholder="harborlaneplumbing.example"
          {...getFieldProps('desired_url')}
        />
        <TextField
          label="Current website URL"
          placeholder="https://www.harborlane.example"
          {...getFieldProps('current_website_url')}
        />
        <div className="qv-site-logo">
          <span>Logo upload</span>
          <SelectFilesButton
            accept={LOGO_KINDS}
            disabled={form.saving}
            onFiles={([file]) => form.change({ logo: file ?? null })}
          >
            {logo?.name ?? 'Choose a logo'}
          </SelectFilesButton>
          {logo && (
            <Button
              tone="quiet"
              size="small"
              disabled={form.saving}
              onClick={() => form.change({ logo: null })}
            >
              Remove logo
            </Button>
          )}
        </div>
        <TextField
          label="Contact email"
          type="email"
          required
          placeholder="owner@harborlane.example"
          {...getFieldProps('contact_email')}
        />
        <TextField
          label="Web form notification email"
          type="email"
          placeholder="leads@harborlane.example"
          {...getFieldProps('form_notification_email')}
        />
        <TextField
          label="Google Analytics Measurement ID"
          placeholder="G-XXXXXXXXXX"
          {...getFieldProps('google_analytics_measurement_id')}
        />
        <SelectField
          label="Starter template"
          options={
            options.length > 0
              ? options
              : [{ value: NEW_SITE.template_key, label: 'Local Service Pro' }]
          }
          {...getFieldProps('template_key')}
        />
        <TextField
          className="qv-field-wide"
          label="Business basics"
          placeholder="Plumbing repairs for homes around the harbor"
          {...getFieldProps('business_profile')}
        />
        <TextAreaField
          className="qv-field-wide"
          label="Pages they would like"
          required
          rows={3}
          placeholder="Home, About, Services, Gallery, Reviews, Contact"
          {...getFieldProps('requested_pages')}
        />
        <TextAreaField
          className="qv-field-wide"
          label="Helpful notes"
          rows={3}
          placeholder="Colors, logo status, examples they like, service areas, or current website problem."
          {...getFieldProps('request_notes')}
        />
        <div className="qv-field-wide">
          <ActionError>{form.error}</ActionError>
          <Button tone="primary" busy={form.saving} onClick={() => void form.submit()}>
            {form.saving ? 'Submitting...' : 'Request Quorvin Site'}
          </Button>
        </div>
      </FieldGrid>
    </div>
  )
}
