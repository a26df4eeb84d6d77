import { useId, useState } from 'react'
import { useForm, useLoad } from '../../../kit/data/index.ts'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import {
  Button,
  CheckboxField,
  FieldGrid,
  HintText,
  Notice,
  SearchField,
  SelectField,
  TextField,
  useAnnounceResultCount,
} from '../../../kit/ui/index.ts'
import {
  linkContactToCompany,
  loadContactChoices,
  NEW_LINK,
  type ContactLink,
} from './contactLinks.ts'

interface ContactLinkerProps {
  companyId: number
  onSaved: () => void
}

const PERSON_FIELDS = [
  ['first_name', 'first name'],
  ['last_name', 'last name'],
  ['email', 'email'],
  ['phone', 'phone'],
] as const

/**
 * Form that links an existing person to the company. The person's name, phone number and email
 * address stay connected to the original record.
 */
export function LinkContactForm({ companyId, onSaved }: ContactLinkerProps) {
  const body = useId()
  const [isOpen, setOpen] = useState(false)
  const [search, setSearch] = useState('')
  const choices = useLoad(
    ['contact choices', companyId, search],
    (signal) => loadContactChoices(companyId, search, signal),
    { enabled: isOpen, keepPreviousData: true },
  )
  // Only employees can be linked to the account's own company.
  const { internal: acceptsOnlyEmployees = false, choices: contacts = [] } = choices.data ?? {}
  // The user may have ticked "Create a new…" before the choices had loaded.
  const shouldCreateContact = (link: ContactLink) => link.isNew && !acceptsOnlyEmployees
  const form = useForm(
    NEW_LINK,
    async (link) => {
      await linkContactToCompany(companyId, { ...link, isNew: shouldCreateContact(link) })
      onSaved()
      // Keep the role, because users often add several people with the same one.
      return { ...NEW_LINK, role: link.role, handles: link.handles, isNew: link.isNew }
    },
    { createsRecord: true, onSaved: () => setOpen(false) },
  )
  const { selectedContact, first_name } = form.values
  useAnnounceResultCount(choices.isPreviousData ? undefined : choices.data?.choices.length, search)
  const isCreating = shouldCreateContact(form.values)
  // Keep the selected person in the menu when the search changes.
  const people =
    selectedContact && !contacts.some(({ id }) => id === selectedContact.id)
      ? [selectedContact, ...contacts]
      : contacts
  const emptyMessage =
    acceptsOnlyEmployees && !search
      ? 'No one’s assigned yet. In Profile, select people under Staff & Admins, then save.'
      : 'No one found.'

  return (
    <div>
      <Button
        size="small"
        icon="link"
        aria-expanded={isOpen}
        aria-controls={body}
        onClick={() => setOpen(!isOpen)}
      >
        Link a contact
      </Button>
      <AnimatedCollapse id={body} open={isOpen} keepMounted>
        <form
          className="qv-company-card qv-shape-container"
          noValidate
          onSubmit={async (event) => {
            // Expand the form again to show the error.
            if (!(await form.submit(event))) setOpen(true)
          }}
        >
          <HintText>
            {acceptsOnlyEmployees
              ? 'Choose an active Staff or Admin user assigned to this company. Names, work phones and email stay connected to User Manager. Assign staff in the company’s Users section first.'
              : 'Choose an existing Contact Manager record or create one here. Names, phones and emails stay connected; the role below applies to this company only. Teams uses Company contacts so private contacts are not exposed.'}
          </HintText>
          {!acceptsOnlyEmployees && (
            <CheckboxField label="Create a new Contact Manager record" {...form.field('isNew')} />
          )}
          {isCreating ? (
            <FieldGrid columns={2}>
              {PERSON_FIELDS.map(([name, label]) => (
                <TextField
                  key={name}
                  type={name === 'email' ? 'email' : 'text'}
                  label={label}
                  {...form.field(name)}
                />
              ))}
            </FieldGrid>
          ) : (
            <>
              <SearchField
                label="Find a contact"
                placeholder="Search contacts…"
                debounceMs={250}
                value={search}
                onChange={setSearch}
              />
              <SelectField
                label="Contact to link"
                {...form.field('selectedContact')}
                // The form contains the whole person, but the menu only their id.
                value={selectedContact?.id ?? null}
                onChange={(chosenId) =>
                  form.change({ selectedContact: people.find(({ id }) => id === chosenId) ?? null })
                }
                assistantFieldName="source_id"
                options={[
                  { value: null, label: 'Choose a person' },
                  ...people.map(({ id, name, email }) => ({
                    value: id,
                    label: email ? `${name} — ${email}` : name,
                  })),
                ]}
                help={
                  choices.data && !choices.isPreviousData && contacts.length === 0 && emptyMessage
                }
              />
            </>
          )}
          <TextField
            label="Role at this company"
            maxLength={100}
            placeholder="Billing contact, owner, scheduling…"
            {...form.field('role')}
          />
          <TextField label="What do they handle?" maxLength={500} {...form.field('handles')} />
          {(form.error ?? choices.error) && (
            <Notice
              tone="error"
              {...(!form.error && {
                onRetry: () => void choices.reload(),
                retrying: choices.refreshing,
              })}
            >
              {form.error ?? choices.error}
            </Notice>
          )}
          <div>
            <Button
              type="submit"
              tone="primary"
              busy={form.saving}
              disabled={isCreating ? !first_name.trim() : !selectedContact}
            >
              {form.saving ? 'Saving…' : isCreating ? 'Create and link contact' : 'Link contact'}
            </Button>
          </div>
        </form>
      </AnimatedCollapse>
    </div>
  )
}
