/*
 * Describes contacts to the assistant: how a question refers to them, which facts an entry has and
 * what can be done with one. Entries come from the contacts the user has access to, so lists and
 * lookups built on them leave out the rest. The acts that edit a contact pick the new value out of
 * the sentence and save it through saveContactFieldsAndAnswer, which checks the permission first.
 */
import { titleCaseKey } from '../../../src/lib/text.ts'
import type { Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import type { Entry, Topic } from '../../assistant/topics.ts'
import { buildEmailBody, draftEmail } from '../email/writing.ts'
import contacts, { listAccessibleContacts, getContactName, type Contact } from './contacts.ts'

const KINDS = ['client', 'lead', 'vendor', 'partner', 'personal']

export const CONTACTS: Topic = {
  called: 'contacts',
  pattern:
    /\bcontacts\b(?: in alphabetical order| that i added last.*)?|\b(?:an?|the|this|new) contact\b|\baddress book\b/i,
  states: KINDS,
  panel: 'contacts',
  example: 'Which contacts were added this week?',
  // The title falls back to the company and then the email address, because a contact can lack a
  // name.
  entries: (world) =>
    listAccessibleContacts(world).map((contact) => ({
      id: contact.id,
      title: getContactName(contact) || contact.company || contact.email,
      is: [contact.type, contact.status],
      changed: contact.created_at,
      about: [contact.city, titleCaseKey(contact.source)],
      facts: {
        Company: contact.company,
        Phone: contact.phone,
        Email: contact.email,
        Role: contact.job_title,
        Address: [contact.address_line1, contact.city].filter(Boolean).join(', '),
      },
      text: contact.notes,
    })),
  acts: [
    {
      pattern: /\b(?:note|comment)\b.*?: ./i,
      answer(turn, entry, { sentence }) {
        const note = sentence.slice(sentence.indexOf(': ') + 2)
        // Adds the note after a blank line, because saving replaces the whole field.
        const notes = [entry.text, note].filter(Boolean).join('\n\n')
        return saveContactFieldsAndAnswer(turn, entry, { notes }, `the note “${note}”`)
      },
    },
    {
      pattern: /\b(?:change|set|update)\b.*\b(?:phone|number|e?mail)\b.* to \S/i,
      answer(turn, entry, { sentence }) {
        // The match is greedy, so the value starts after the last " to ". "Change the phone to 555
        // 0199." gives "555 0199", without the full stop.
        const value = sentence.replace(/^.* to /, '').replace(/\.$/, '')
        return saveContactFieldsAndAnswer(
          turn,
          entry,
          value.includes('@') ? { email: value } : { phone: value },
          value,
        )
      },
    },
    {
      pattern: /\b(?:write|draft|prepare)\b.*\b(?:message|e?mail|letter|note)\b.*/i,
      answer(turn, { title }, { sentence }) {
        // A sentence without "about" or "that" still gives a draft, with "[subject]" to fill in.
        const [, link = 'about', words = '[subject]'] =
          /\b(about|that) (.+?)\.?$/i.exec(sentence) ?? []
        return draftEmail(turn, [title], words, buildEmailBody(sentence, link, words))
      },
    },
  ],
}

export const topics: readonly Topic[] = [
  CONTACTS,
  {
    ...CONTACTS,
    called: 'suppliers',
    pattern: /\b(?:suppliers|vendors)\b/i,
    example: 'Who are our suppliers?',
    // Works because the states of an entry include the contact's type.
    entries: (world) => CONTACTS.entries(world).filter(({ is }) => is?.includes('vendor')),
  },
]

/** Saves changes to a contact, if the user is allowed to edit it. */
function saveContactFieldsAndAnswer(
  { world }: Turn,
  { id }: Entry,
  fields: Partial<Contact>,
  fieldDescription: string,
) {
  const contact = listAccessibleContacts(world).find((it) => it.id === id)
  // Also covers a contact that isn't in the accessible list at all.
  if (!contact?.can_edit) return { text: 'You can read this contact, but not change it.' }
  world.use(contacts).change(id, fields)
  return {
    text: `${getContactName(contact)} is saved with ${fieldDescription}.`,
    events: [createResourceChangedEvent('contacts', contact.id)],
  }
}
