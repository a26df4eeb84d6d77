import type { ComponentProps } from 'react'
import { Button, CheckboxField, PlainList, Toolbar } from '../../../kit/ui/index.ts'
import {
  getProposedChanges,
  isContactLinkedToLead,
  canLinkContactToLead,
  type ContactProposal,
  type FieldChoice,
  type SavePreview,
} from './savePreview.ts'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import type { SaveKey } from './businessActionStores.ts'
import type { BusinessActions } from './useBusinessActions.ts'

interface SavePreviewProps {
  businessActions: BusinessActions
  savePreview: SavePreview
}

/** Saves a business as a lead. If it is one already, the user selects which fields to update. */
export function SaveLeadOptions({ businessActions, savePreview }: SavePreviewProps) {
  const { lead, lead_fields } = savePreview
  const choices = lead ? getProposedChanges(lead_fields, lead) : []
  const { runner, saveLead } = businessActions
  // An existing lead can only be updated if at least one field is selected.
  const canSave = !lead || hasSelectedFields(businessActions, 'lead')
  return (
    <section className="qv-market-save">
      <b>Lead Tracker · {lead ? 'Already saved' : 'Not saved yet'}</b>
      {lead ? (
        <FieldChoices businessActions={businessActions} saveKey="lead" choices={choices} />
      ) : (
        <p>Add this business to your Lead Tracker.</p>
      )}
      {(!lead || choices.length > 0) && (
        <SaveButton
          tone={lead ? 'secondary' : 'primary'}
          label={lead ? 'Apply selected lead updates' : 'Add business to Lead Tracker'}
          isSaving={runner.runningAction === 'lead'}
          disabled={runner.busy || !canSave}
          onClick={() => void saveLead()}
        />
      )}
      <ActionResultMessage runner={runner} messageKey="lead" takesFocus />
    </section>
  )
}

interface ContactsListProps extends SavePreviewProps {
  /** Whether contacts can be linked to the lead of the business. */
  isForLeads: boolean
}

export const SaveContactsList = (props: ContactsListProps) => (
  <PlainList>
    {props.savePreview.contacts.map((contact) => (
      <SaveContactOptions key={contact.key} {...props} contact={contact} />
    ))}
  </PlainList>
)

interface ContactOptionsProps extends ContactsListProps {
  contact: ContactProposal
}

/** Saves a person of the business as a contact, and can link the contact to the lead. */
function SaveContactOptions({
  businessActions,
  savePreview,
  contact,
  isForLeads,
}: ContactOptionsProps) {
  const { runner, saveContact, linkContactToLead } = businessActions
  const { key, name, fields, current: existingContact } = contact
  const saveKey = `contact:${key}` as const
  const hasUnclearMatch = contact.ambiguous || contact.linked_unavailable
  const choices = existingContact ? getProposedChanges(fields, existingContact) : []
  const hasSomethingToSave = !existingContact || choices.length > 0
  // An existing contact can only be updated if at least one field is selected.
  const canSave =
    contact.can_edit && (!existingContact || hasSelectedFields(businessActions, saveKey))
  const isLinked = isContactLinkedToLead(savePreview, contact)
  function getLinkLabel() {
    if (isLinked) return 'Linked to lead'
    return savePreview.lead ? 'Add to lead' : 'Save business and link contact'
  }
  const contactDetails = [fields['job_title'], fields['email'], fields['phone']]
    .filter(Boolean)
    .join(' · ')
  return (
    <li className="qv-market-save">
      <b>{name}</b>
      <small>{existingContact ? 'Already in Contacts' : 'New contact · personal visibility'}</small>
      {existingContact ? (
        <FieldChoices businessActions={businessActions} saveKey={saveKey} choices={choices} />
      ) : (
        <p>{contactDetails || 'Name and company only'}</p>
      )}
      {hasUnclearMatch && <p>Review matching records in Contact Manager before saving.</p>}
      <Toolbar>
        {hasSomethingToSave && !hasUnclearMatch && (
          <SaveButton
            label={existingContact ? 'Apply selected contact updates' : 'Add to Contacts'}
            isSaving={runner.runningAction === saveKey}
            disabled={runner.busy || !canSave}
            onClick={() => void saveContact(contact)}
          />
        )}
        {isForLeads && canLinkContactToLead(savePreview, contact) && (
          <Button
            size="small"
            tone="quiet"
            disabled={runner.busy || isLinked}
            onClick={() => void linkContactToLead(contact)}
          >
            {getLinkLabel()}
          </Button>
        )}
      </Toolbar>
      <ActionResultMessage runner={runner} messageKey={saveKey} takesFocus />
    </li>
  )
}

interface SaveButtonProps extends Pick<
  ComponentProps<typeof Button>,
  'tone' | 'disabled' | 'onClick'
> {
  label: string
  isSaving: boolean
}

const SaveButton = ({ label, isSaving, ...props }: SaveButtonProps) => (
  <Button size="small" busy={isSaving} {...props}>
    {isSaving ? 'Saving…' : label}
  </Button>
)

const hasSelectedFields = ({ selectedFields }: BusinessActions, saveKey: SaveKey) =>
  Boolean(selectedFields[saveKey]?.length)

interface FieldChoicesProps {
  businessActions: BusinessActions
  saveKey: SaveKey
  choices: readonly FieldChoice[]
}

/**
 * Shows one checkbox for each field of a lead or contact that has a new value. Only the selected
 * fields are updated.
 */
const FieldChoices = ({ businessActions, saveKey, choices }: FieldChoicesProps) =>
  choices.length === 0 ? (
    <p>Nothing new to add.</p>
  ) : (
    choices.map(({ field, label, currentValue, newValue }) => (
      <CheckboxField
        key={field}
        label={
          <>
            <span className="qv-market-field">{label}</span> {currentValue || 'Empty'} → {newValue}
          </>
        }
        value={businessActions.selectedFields[saveKey]?.includes(field) ?? false}
        onChange={() => businessActions.toggleField(saveKey, field)}
      />
    ))
  )
