/*
 * Shows what saving a business or its people would add or change, and starts the save. New records
 * get a single add button, while existing ones list their proposed changes as checkboxes and need
 * at least one of them ticked. The ticked fields live in `state.saveOptions.selectedFields`,
 * stored by record: 'lead' for the business and the proposal's key for each contact.
 * `FieldChoices` toggles them, and `hasSelectedFields` reads them to enable the button.
 */
import { Button, CheckboxField, PlainList, Toolbar } from '../../../kit/ui/index.ts'
import {
  getProposedChanges,
  isContactLinkedToLead,
  canLinkContactToLead,
  type ContactProposal,
  type FieldChoice,
  type SaveReview,
} from './review.ts'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import type { BusinessState } from './useBusinessActions.ts'

interface ReviewProps {
  state: BusinessState
  review: SaveReview
}

/** Saves a business as a lead. If it is one already, the user selects which fields to update. */
export function SaveLeadOptions({ state, review }: ReviewProps) {
  const { lead } = review
  // Stays empty for a new lead, which is added as a whole. For an existing lead, an empty list
  // means there is nothing to update, so the save button isn't rendered at all.
  const choices = lead ? getProposedChanges(review.lead_fields, lead) : []
  const isSaving = state.runner.doing === 'lead'
  // An existing lead can only be updated if at least one field is selected.
  const canSave = !lead || hasSelectedFields(state, 'lead')
  const saveLabel = lead ? 'Apply selected lead updates' : 'Add business to Lead Tracker'
  return (
    <section className="qv-market-save">
      <b>Lead Tracker · {lead ? 'Already saved' : 'Not saved yet'}</b>
      {lead ? (
        <FieldChoices state={state} name="lead" choices={choices} />
      ) : (
        <p>Add this business to your Lead Tracker.</p>
      )}
      {(!lead || choices.length > 0) && (
        <Button
          size="small"
          tone={lead ? 'secondary' : 'primary'}
          busy={isSaving}
          disabled={state.runner.busy || !canSave}
          onClick={() => void state.saveOptions.saveAsLeadOrContact('lead')}
        >
          {isSaving ? 'Saving…' : saveLabel}
        </Button>
      )}
      <ActionResultMessage runner={state.runner} messageKey="lead" takesFocus />
    </section>
  )
}

/**
 * False both if no selection has been stored for the record and if its list is empty again after
 * unticking.
 */
const hasSelectedFields = ({ saveOptions }: BusinessState, name: ContactProposal['key']) =>
  Boolean(saveOptions.selectedFields[name]?.length)

interface ContactsListProps extends ReviewProps {
  isForLeads: boolean
}

export const SaveContactsList = (props: ContactsListProps) => (
  <PlainList>
    {props.review.contacts.map((contact) => (
      <SaveContactOptions key={contact.key} {...props} contact={contact} />
    ))}
  </PlainList>
)

interface ContactOptionsProps extends ContactsListProps {
  contact: ContactProposal
}

/** Saves a person of the business as a contact, and can link the contact to the lead. */
function SaveContactOptions({ state, review, contact, isForLeads }: ContactOptionsProps) {
  const { key, name, fields, current } = contact
  // Serves both as the name of the running action and as the key of its message, so progress and
  // result appear at the right contact. The two uses have to stay the same.
  const messageKey = `contact:${key}`
  const isSaving = state.runner.doing === messageKey
  // Replaces the save button with a hint to sort out the records first. The link button isn't
  // affected, as `canLinkContactToLead` decides on that separately.
  const needsReview = contact.ambiguous || contact.linked_unavailable
  const choices = current ? getProposedChanges(fields, current) : []
  // `can_edit` is required for new contacts too. For an existing contact with `can_edit` true and
  // no ticked field, this is false; ticking one field makes it true.
  const canSave = contact.can_edit && (!current || hasSelectedFields(state, key))
  const saveLabel = current ? 'Apply selected contact updates' : 'Add to Contacts'
  const isLinked = isContactLinkedToLead(review, contact)
  // A linked contact is checked first, and its button is also disabled. Without a lead, the label
  // announces that the business gets saved along with the link.
  function getLinkLabel() {
    if (isLinked) return 'Linked to lead'
    return review.lead ? 'Add to lead' : 'Save business and link contact'
  }
  // Summary for a new contact. Missing fields are dropped, so a job title and a phone without an
  // email are joined by one separator, and if all three are missing, a fixed text takes over.
  const contactDetails = [fields['job_title'], fields['email'], fields['phone']]
    .filter(Boolean)
    .join(' · ')
  return (
    <li className="qv-market-save">
      <b>{name}</b>
      <small>{current ? 'Already in Contacts' : 'New contact · personal visibility'}</small>
      {current ? (
        <FieldChoices state={state} name={key} choices={choices} />
      ) : (
        <p>{contactDetails || 'Name and company only'}</p>
      )}
      {needsReview && <p>Review matching records in Contact Manager before saving.</p>}
      <Toolbar>
        {!needsReview && (!current || choices.length > 0) && (
          <Button
            size="small"
            busy={isSaving}
            disabled={state.runner.busy || !canSave}
            onClick={() => void state.saveOptions.saveAsLeadOrContact('contact', contact)}
          >
            {isSaving ? 'Saving…' : saveLabel}
          </Button>
        )}
        {isForLeads && canLinkContactToLead(review, contact) && (
          <Button
            size="small"
            tone="quiet"
            disabled={state.runner.busy || isLinked}
            onClick={() => void state.saveOptions.saveAsLeadOrContact('lead_contact', contact)}
          >
            {getLinkLabel()}
          </Button>
        )}
      </Toolbar>
      <ActionResultMessage runner={state.runner} messageKey={messageKey} takesFocus />
    </li>
  )
}

interface FieldChoicesProps {
  state: BusinessState
  /**
   * Key under which the ticked fields are stored. It has to match the key that `hasSelectedFields`
   * is given for the same record, or ticking a box wouldn't enable its save button.
   */
  name: ContactProposal['key']
  choices: readonly FieldChoice[]
}

/**
 * Shows one checkbox for each field of a lead or contact that has a new value. Only the selected
 * fields are updated.
 */
const FieldChoices = ({ state, name, choices }: FieldChoicesProps) =>
  choices.length === 0 ? (
    <p>Nothing new to add.</p>
  ) : (
    choices.map(({ field, label, now, next }) => (
      <CheckboxField
        key={field}
        label={
          <>
            <span className="qv-market-field">{label}</span> {now || 'Empty'} → {next}
          </>
        }
        value={state.saveOptions.selectedFields[name]?.includes(field) ?? false}
        onChange={() => state.saveOptions.toggleField(name, field)}
      />
    ))
  )
