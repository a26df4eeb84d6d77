import { titleCaseKey } from '../../../src/lib/text.ts'
import { letterTo } from '../../assistant/letter.ts'
import { drafted } from '../../assistant/next.ts'
import type { Topic } from '../../assistant/topics.ts'
import contacts, { listContacts, nameOf } from './contacts.ts'

const KINDS = ['client', 'lead', 'vendor', 'partner', 'personal']

export const CONTACTS: Topic = {
  called: 'contacts',
  hears:
    /\bcontacts\b(?: in alphabetical order| that i added last.*)?|\b(?:an?|the|this|new) contact\b|\baddress book\b/i,
  states: KINDS,
  panel: 'contacts',
  example: 'Which contacts were added this week?',
  entries: (world) =>
    listContacts(world).map((contact) => ({
      id: contact.id,
      title: nameOf(contact) || contact.company || contact.email,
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
      hears: /\b(?:write|draft|prepare)\b.*\b(?:message|e?mail|letter|note)\b.*/i,
      answer({ world }, { id }, { sentence }) {
        const { first_name, email, phone } = world.use(contacts).get(id)
        const about = /\b(?:that asks|about|that) (.+?)\.?$/i.exec(sentence)?.[1]
        return drafted(
          `This is for ${nameOf(world.use(contacts).get(id))} (${email || phone}):`,
          letterTo(first_name, `I am writing about ${about ?? '[subject]'}.`),
        )
      },
    },
  ],
}

export const topics: readonly Topic[] = [CONTACTS]
