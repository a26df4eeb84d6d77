/*
 * Answers chat requests about contacts: adding one, finding who to ask at a company, looking up a
 * phone number or address, drafting a message and exporting the list. The groups captured by a
 * skill's pattern arrive as the arguments of its answer method, and a null result means that it
 * has no answer to the request. The three ways to add a contact all end in addContact, which takes
 * the email address and phone number out of the text before it reads the name, company and notes
 * from what is left.
 */
import type { Answer, Turn } from '../../assistant/answer.ts'
import { createResourceChangedEvent, createOpenPanelEvent } from '../../assistant/events.ts'
import { createLetter } from '../../assistant/letter.ts'
import { isAboutExternalService } from '../../assistant/lookUp.ts'
import { findRowsByName, performOrAskWhichRow } from '../../assistant/findRowsByName.ts'
import { createDraftAnswer } from '../../assistant/next.ts'
import { parseUserRequest } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { answerWithEntryList, describeEntry } from '../../assistant/answerAboutEntries.ts'
import type { Entry } from '../../assistant/topics.ts'
import { capitalize, containsWords } from '../../assistant/words.ts'
import contacts, { getContactName, type Contact } from './contacts.ts'
import contactExchange from './exchange.ts'
import { CONTACTS } from './topics.ts'

const skills: Skill[] = [
  {
    example: 'Add a contact: Ada Fenwick',
    pattern:
      /^(?:add|create|make|new)(?: an?| another)?(?: new)? (contact|customer|client|supplier|vendor)\b(?! (?:to|in|record) )[:,]?(?: for)? (.+)$/i,
    answer: (turn, kind = '', words = '') =>
      isAboutExternalService(turn.text)
        ? null
        : addContact(turn, words, parseContactTypeField(kind)),
  },
  {
    pattern:
      /^(?:add|save) ([^:]+?) as an? (?:new )?(contact|customer|client|supplier|vendor)\b[:, ]*(.*)$/i,
    // The comma keeps the name apart from the details, because addContact splits the text at
    // commas.
    answer: (turn, name = '', kind = '', words = '') =>
      isAboutExternalService(turn.text)
        ? null
        : addContact(turn, `${name}, ${words}`, parseContactTypeField(kind)),
  },
  {
    pattern: /^(?:add|save|put) (.+?)(?: from (.+?))? (?:to|in) my contacts\b[, ]*(.*)$/i,
    answer: (turn, name = '', company = '', words = '') =>
      addContact(turn, `${name}, ${words}`, { company }),
  },
  {
    example: 'Who decides at Milton Bakery?',
    pattern:
      /^who (?:decides |(?:do|should|can) (?:i|we) (?:ask|call|talk to)(?: about .+?)? )?at (.+?)(?: (?:decides|makes|is|does|can|looks)\b.*)?$/i,
    answer(turn, company = '') {
      const entries = CONTACTS.entries(turn.world).filter(({ facts }) =>
        containsWords(String(facts?.['Company']), company),
      )
      const people = { ...CONTACTS, called: `contacts at ${company}`, entries: () => entries }
      return entries.length > 0
        ? answerWithEntryList(turn, people, parseUserRequest('contacts'))
        : null
    },
  },
  {
    example: 'What is Joan Milton’s phone number?',
    pattern:
      /^what(?:[’']s| is) (?:the .*?\b(?:number|e?mail|address) of )?(.+?)(?:[’']s? (?:\w+ )?(?:number|phone|e?mail|address))?$/i,
    answer(turn, name = '') {
      // The last part of the pattern is optional, so it matches nearly any question that starts
      // with "what is". Without a word for a contact detail, the question isn't meant for this
      // skill.
      if (!/\b(?:number|phone|e?mail|address)\b/i.test(turn.text)) return null
      const getTitle = ({ title }: Entry) => title
      return performOrAskWhichRow(
        turn,
        findRowsByName(CONTACTS.entries(turn.world), name, getTitle),
        getTitle,
        (nextTurn, entry) => describeEntry(nextTurn, CONTACTS, entry),
      )
    },
  },
  {
    pattern:
      /^(?:write|draft)(?: me)?(?: an?)?(?: \w+)? (?:message|text|note|e?mail) that asks (.+? .+?) to (.+)$/i,
    answer({ world }, name = '', what = '') {
      const person = world
        .use(contacts)
        .all()
        .find((it) => containsWords(getContactName(it), name))
      // Turns "call me back" into "Could you call us back?". A name that isn't among the contacts
      // still gets a draft, just without a number or email address in brackets.
      return createDraftAnswer(
        `Here’s a draft for ${name}${person ? ` (${person.phone || person.email})` : ''}:`,
        createLetter(name, `Could you ${what.replace(/\bme\b/, 'us')}?`),
      )
    },
  },
  {
    example: 'Export all my contacts as a CSV file',
    pattern: /^(?:export|download) (?:all )?(?:of )?(?:my|our|the) contacts\b/i,
    answer({ world }) {
      const { previewExport, createExportLink } = world.use(contactExchange)
      // Takes the same two steps as the export endpoints. Selecting every key of the preview puts
      // all its people in the file; if there are none, the second step refuses.
      const { token, rows } = previewExport({ source: 'contacts' })
      const { url } = createExportLink({ token, keys: rows.map(({ key }) => key) })
      const without = rows.filter(({ email }) => !email).length
      return {
        steps: ['Writing the file…'],
        text: `Here are your ${rows.length} contacts: [contacts.csv](${url}). ${without} don’t have an email address.`,
      }
    },
  },
]
export default skills

function parseContactTypeField(kind: string): Partial<Contact> {
  // Has to come first, because "contact" also starts with a "c" and would make the person a
  // client.
  if (/^contact$/i.test(kind)) return {}
  return { type: /^c/i.test(kind) ? 'client' : 'vendor' }
}

/**
 * Adds a contact from a text such as "Ada Fenwick, Quay Bookshop, (555) 010-0177,
 * ada@quaybooks.example". Anything else in the text is saved as a note.
 */
function addContact(turn: Turn, words: string, extraFields: Partial<Contact> = {}): Answer {
  const email = /[^\s,]+@[^\s,]+/.exec(words)?.[0] ?? ''
  // Needs at least seven characters from the first digit to the last. "555 0199" is found, but a
  // house number such as "12" isn't.
  const phone = /[+(]?\d[\d ()-]{5,}\d/.exec(words)?.[0] ?? ''
  const [said = '', ...otherParts] = [email, phone]
    .reduce(removeValueWithLabel, words.replace(/^(?:named|called) /i, ''))
    .split(',')
    .map((part) => part.trim())
    .filter(Boolean)
  // Splits "Ada Fenwick with two dogs" into the name and "with two dogs", which becomes the start
  // of the note.
  const [name = '', about] = said.split(/ (?=with |\d)(.*)/i)
  // A second part with a capital letter is taken as the company, as in "Ada Fenwick, Quay
  // Bookshop". With "has a van", the company stays empty here and the part goes into the notes.
  const isCompany = /^\p{Lu}/u.test(otherParts[0] ?? '')
  const [company = '', ...notes] = isCompany ? otherParts : ['', ...otherParts]
  const [first_name = '', ...last_names] = name.split(/\s+/)
  const { id } = turn.world.use(contacts).add({
    first_name,
    last_name: last_names.join(' '),
    email,
    phone,
    company,
    notes: capitalize([about, ...notes].filter(Boolean).join(', ')),
    ...extraFields,
  })
  return {
    steps: ['Adding a contact…'],
    text: `${name || words} is in your contacts.`,
    events: [createOpenPanelEvent(turn, 'contacts'), createResourceChangedEvent('contacts', id)],
  }
}

/**
 * Removes a value from a text, together with the words that introduce it. For a phone number, all
 * of "His number is 555 0199" is removed.
 */
function removeValueWithLabel(text: string, value: string): string {
  // An empty value would be found at position 0, so it is ruled out first.
  const at = value ? text.indexOf(value) : -1
  return at < 0
    ? text
    : `${text.slice(0, at).replace(VALUE_LABEL, '')} ${text.slice(at + value.length)}`
}
/**
 * Anchored to the end, so only words directly in front of the value go. The repetition removes a
 * whole chain: "Ada, her number is " leaves "Ada, ".
 */
const VALUE_LABEL =
  /(?:\b(?:and|at|with|an?|the|his|her|their|is|phone|telephone|mobile|cell|e-?mail|number|address)\b[.: ]*)+$/i
