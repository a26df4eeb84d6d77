import { useState, type ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  FieldGrid,
  FormFooter,
  RadioField,
  Section,
  SelectField,
  TextAreaField,
  TextField,
} from '../../../kit/ui/index.ts'
import type { Visibility } from '../contacts.ts'
import { OriginalMessageButton } from '../view/OriginalMessageButton.tsx'
import { AdditionalContactRows } from './AdditionalContactRows.tsx'
import { CompanyField } from './CompanyField.tsx'
import { CONTACT_STATUS_OPTIONS, CONTACT_TYPE_OPTIONS, hasAddress } from './draft.ts'
import { useContactForm, type ContactFormOptions } from './useContactForm.ts'
import './contact-form.css'

interface ContactFormProps extends ContactFormOptions {
  onClose: () => void
}

export function ContactForm(props: ContactFormProps) {
  const { detail, personalOnly, onClose } = props
  const { form, contactId, wasSaved, isLinkingCompany, setLinkingCompany } = useContactForm(props)
  const [isAddressOpen, setAddressOpen] = useState(() => hasAddress(form.values))
  usePanelAdapter({
    view: isAddressOpen ? 'edit:address' : 'edit',
    selected: { contact_id: contactId },
    // The form reports unsaved input itself. A new contact counts as unsaved from the start.
    dirty: contactId === null || form.saving,
  })

  const { field } = form
  return (
    <form noValidate onSubmit={form.submit}>
      <EditSection title="Access">
        {personalOnly ? (
          <p>This contact stays in your personal address book.</p>
        ) : (
          <RadioField<Visibility>
            label="Access"
            hideLabel
            options={ACCESS}
            disabled={detail?.can_manage_access === false}
            help={
              detail?.can_manage_access === false &&
              'Only the contact owner or an account administrator can change access.'
            }
            {...omitError(field('visibility'))}
          />
        )}
      </EditSection>
      <EditSection title="Name" initiallyOpen>
        <FieldGrid columns={2}>
          <TextField
            label="First Name"
            required
            autoFocus={!detail}
            placeholder="John"
            {...field('first_name')}
          />
          <TextField label="Last Name" placeholder="Smith" {...field('last_name')} />
        </FieldGrid>
      </EditSection>
      <EditSection title="Contact Info" initiallyOpen>
        <FieldGrid columns={2}>
          <TextField
            label="Primary email"
            type="email"
            placeholder="john@smith.example"
            {...field('email')}
          />
          <TextField
            label="Primary phone"
            inputMode="tel"
            placeholder="(555) 123-4567"
            {...field('phone')}
          />
          <AdditionalContactRows
            kind="email"
            rows={form.values.additional_emails}
            onChange={field('additional_emails').onChange}
          />
          <AdditionalContactRows
            kind="phone"
            rows={form.values.additional_phones}
            onChange={field('additional_phones').onChange}
          />
          <CompanyField
            companyName={form.values.company}
            selectedCompanyId={form.values.connect_company_id}
            relationships={detail?.company_relationships}
            onChange={form.change}
            isLinking={isLinkingCompany}
            onLinking={setLinkingCompany}
          />
          <TextField label="Job Title" placeholder="Marketing Director" {...field('job_title')} />
        </FieldGrid>
      </EditSection>
      <EditSection title="Classification">
        <FieldGrid columns={2}>
          <SelectField label="Type" options={CONTACT_TYPE_OPTIONS} {...field('type')} />
          <SelectField label="Status" options={CONTACT_STATUS_OPTIONS} {...field('status')} />
        </FieldGrid>
      </EditSection>
      <EditSection title="Notes">
        <TextAreaField
          label="Notes"
          placeholder="Any notes about this contact... Quorvin can reference these when you ask about them."
          help="Quorvin can reference these notes when you ask about this contact in chat."
          {...field('notes')}
        />
        <OriginalMessageButton originalRequest={detail?.original_request} />
      </EditSection>
      <Section title="Address (optional)" collapsible="never" toolGroup="people">
        <div>
          <Button
            size="small"
            tone="quiet"
            aria-expanded={isAddressOpen}
            onClick={() => setAddressOpen(!isAddressOpen)}
          >
            {isAddressOpen ? 'Hide address' : 'Add address details'}
          </Button>
        </div>
        <AnimatedCollapse open={isAddressOpen}>
          <FieldGrid columns={2}>
            {ADDRESS.map(([name, label]) => (
              <TextField key={name} label={label} placeholder={label} {...field(name)} />
            ))}
          </FieldGrid>
        </AnimatedCollapse>
      </Section>
      <FormFooter
        form={form}
        saveLabel={contactId === null ? 'Create Contact' : 'Save Changes'}
        onCancel={onClose}
      >
        <span role="status">{wasSaved && !form.dirty && '✓ Saved'}</span>
      </FormFooter>
    </form>
  )
}

interface EditSectionProps {
  title: string
  initiallyOpen?: boolean
  children: ReactNode
}

const EditSection = (props: EditSectionProps) => (
  <Section toolGroup="people" collapsible="phone" {...props} />
)

const omitError = <Field extends { error: unknown }>({ error: _, ...field }: Field) => field

const ACCESS: { value: Visibility; assistantFieldName: string; label: string; help: string }[] = [
  {
    value: 'personal',
    assistantFieldName: 'personal',
    label: 'Personal',
    help: 'Visible to you and account administrators. You can share it view-only with selected staff.',
  },
  {
    value: 'company',
    assistantFieldName: 'company',
    label: 'Company',
    help: 'Visible to account administrators and staff.',
  },
]

const ADDRESS = [
  ['address_line1', 'Address Line 1'],
  ['address_line2', 'Address Line 2'],
  ['city', 'City'],
  ['state', 'State'],
  ['zip', 'ZIP'],
  ['country', 'Country'],
] as const
