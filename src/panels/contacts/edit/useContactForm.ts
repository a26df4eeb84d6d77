import { useState } from 'react'
import { createNotesConflictCheck, useVersionedForm } from '../../../kit/data/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { contactName, type ContactDetail } from '../contacts.ts'
import {
  createContact,
  EMPTY_CONTACT,
  saveContact,
  toContactDraft,
  type ContactDraft,
} from './draft.ts'

export interface ContactFormOptions {
  /** The contact to edit. Undefined for a new one. */
  detail?: ContactDetail
  personalOnly: boolean
  /** Called after each save, even if the user has typed more in the meantime. */
  onChanged: (contact: ContactDraft) => void
  /** Called when all input in the contact form is saved. */
  onSaved: () => void
}

/** The form for a contact. After a new contact was created, the form continues as its editor. */
export function useContactForm({ detail, personalOnly, onChanged, onSaved }: ContactFormOptions) {
  /** Null until a new contact has been created. */
  const [contactId, setContactId] = useState(detail?.contact.id ?? null)
  const [wasSaved, setWasSaved] = useState(false)
  /** Whether the company search is displayed instead of the text field for the company's name. */
  const [isLinkingCompany, setLinkingCompany] = useState(false)
  const [throwIfNotesConflict] = useState(createNotesConflictCheck)

  const saveForm = async (
    draft: ContactDraft,
    originalContact: ContactDraft,
    changes: Partial<ContactDraft>,
  ) => {
    setWasSaved(false)
    const savedContact =
      contactId === null
        ? await createNewContact(draft)
        : await saveExistingContact(contactId, draft, originalContact, changes)
    setWasSaved(true)
    const isLinkedToCompany = draft.connect_company_id !== null
    if (isLinkedToCompany) setLinkingCompany(false)
    onChanged(savedContact)
    return savedContact
  }

  const createNewContact = async (draft: ContactDraft) => {
    const id = await createContact(draft, personalOnly)
    setContactId(id)
    emitAppEvent('quorvin:record-made', { resource: 'contacts', id, name: contactName(draft) })
    return draft
  }

  const saveExistingContact = (
    id: number,
    draft: ContactDraft,
    originalContact: ContactDraft,
    changes: Partial<ContactDraft>,
  ) =>
    saveContact(id, changes, personalOnly, (latestNotes) =>
      throwIfNotesConflict(latestNotes, draft.notes, originalContact.notes),
    )

  const { form } = useVersionedForm(
    detail ? toContactDraft(detail.contact) : EMPTY_CONTACT,
    (contact) => contact,
    saveForm,
    { onSaved, checks: { first_name: 'First name is required.' } },
  )
  return { form, contactId, wasSaved, isLinkingCompany, setLinkingCompany }
}
