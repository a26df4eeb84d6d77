import { useState, type ReactNode } from 'react'
import { usePanelAdapter } from '../../../kit/context/index.ts'
import { createNotesConflictCheck, useVersionedForm } from '../../../kit/data/index.ts'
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
import { emitAppEvent } from '../../../lib/events.ts'
import { contactName, type ContactDetail, type Visibility } from '../contacts.ts'
import { OriginalMessageButton } from '../view/OriginalMessageButton.tsx'
import { AdditionalContactRows } from './AdditionalContactRows.tsx'
import { CompanyField } from './CompanyField.tsx'
import {
  CONTACT_STATUS_OPTIONS,
  CONTACT_TYPE_OPTIONS,
  createContact,
  toContactDraft,
  EMPTY_CONTACT,
  hasAddress,
  saveContact,
  type ContactDraft,
} from './draft.ts'
import './contact-form.css'

interface ContactFormProps {
  /** The contact to edit. Undefined for a new one. */
  detail?: ContactDetail
  personalOnly: boolean
  /** Called after each save, even if the user has typed more in the meantime. */
  onChanged: (contact: ContactDraft) => void
  /** Called when all input in the contact form is saved. */
  onSaved: () => void
  onClose: () => void
}

export function ContactForm(props: ContactFormProps) {
  const { detail, personalOnly, onSaved, onChanged, onClose } = props
  const [id, setId] = useState(detail?.contact.id ?? null)
  const [wasSaved, setWasSaved] = useState(false)
  const [isLinking, setLinking] = useState(false)
  const saved = detail ? toContactDraft(detail.contact) : EMPTY_CONTACT
  const [isAddressOpen, setAddressOpen] = useState(() => hasAddress(saved))
  const [throwIfNotesConflict] = useState(createNotesConflictCheck)

  const createContactFromForm = async (draft: ContactDraft) => {
    const newId = await createContact(draft, personalOnly)
    setId(newId)
    const name = contactName(draft)
    emitAppEvent('quorvin:record-made', { resource: 'contacts', id: newId, name })
    return draft
  }
  const { form } = useVersionedForm(
    saved,
    (contact) => contact,
    async (draft, originalContact, changes) => {
      setWasSaved(false)
      const contact =
        id === null
          ? await createContactFromForm(draft)
          : await saveContact(id, changes, personalOnly, (latestNotes) =>
              throwIfNotesConflict(latestNotes, draft.notes, originalContact.notes),
            )
      setWasSaved(true)
      // The contact is now linked to the selected company, so replace the company search with the
      // text field that shows the company's name.
      if (draft.connect_company_id !== null) setLinking(false)
      onChanged(contact)
      return contact
    },
    {
      createsRecord: false,
      onSaved,
      checks: { first_name: 'First name is required.' },
    },
  )
  usePanelAdapter({
    view: isAddressOpen ? 'edit:address' : 'edit',
    selected: { contact_id: id },
    dirty: id === null || form.saving,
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
            company={form.values.company}
            selectedId={form.values.connect_company_id}
            relationships={detail?.company_relationships}
            onChange={form.change}
            isLinking={isLinking}
            onLinking={setLinking}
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
        <OriginalMessageButton request={detail?.original_request} />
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
        saveLabel={id === null ? 'Create Contact' : 'Save Changes'}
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
