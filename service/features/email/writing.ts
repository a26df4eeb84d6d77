import type { Answer, Turn } from '../../assistant/answer.ts'
import { findRowsByName, performOrAskWhichRow } from '../../assistant/findRowsByName.ts'
import { createDraftAnswer, addYesNoQuestion } from '../../assistant/next.ts'
import { reviseText } from '../../assistant/revise.ts'
import { capitalize, shortenToTitle, containsWords } from '../../assistant/words.ts'
import { ACCOUNT } from '../../company/company.ts'
import contacts, { getContactName, type Contact } from '../contacts/contacts.ts'
import emailManagement from './mailbox.ts'

interface EmailDraft {
  to: string
  subject: string
  text: string
}

/** Shows an email in the answer, and offers to save it as a draft. The assistant never sends it. */
export function showDraftAndOfferToSave(
  { text: userRequest }: Turn,
  { to, subject, text }: EmailDraft,
): Answer {
  let content = text
  const answer = createDraftAnswer(
    `Here’s a draft to ${to} with the subject “${subject}”:`,
    text,
    (_turn, changed) => {
      content = changed
    },
  )
  return addYesNoQuestion(answer, 'Should I save it to your Drafts folder?', ({ world }) => {
    const { saveDraft } = world.use(emailManagement)
    const { label } = saveDraft(userRequest, { subject, sender: to, content })
    return {
      text: `It’s in the Drafts folder for ${label}. I haven’t sent anything.`,
    }
  })
}

/**
 * Matches the request at the end of an email's subject, such as "and ask for a date" in "the
 * permit, and ask for a date". Only the text before it is the subject.
 */
const ASKING = /,? and ask for (.+)/i

/**
 * Drafts an email based on the user's request. `requestedChanges` are further instructions, such as
 * "Mention that we have time on Friday".
 */
export const draftEmail = (
  turn: Turn,
  recipients: readonly string[],
  subject: string,
  body: string,
  requestedChanges: readonly string[] = [],
): Answer =>
  findRecipientsAndWriteEmail(turn, recipients, (resolvedRecipients) =>
    createEmailDraftAnswer(turn, resolvedRecipients, subject, body, requestedChanges),
  )

interface Recipient {
  name: string
  email: string | undefined
}

function findRecipientsAndWriteEmail(
  turn: Turn,
  [recipientName, ...remainingNames]: readonly string[],
  writeEmail: (resolvedRecipients: readonly Recipient[]) => Answer,
): Answer {
  if (recipientName === undefined) return writeEmail([])
  const found = findRowsByName(turn.world.use(contacts).all(), recipientName, getContactName)
  const addRecipientAndWriteEmail = (contact?: Contact) => {
    const recipient = {
      name: contact ? getContactName(contact) : capitalize(recipientName),
      email: contact?.email,
    }
    return findRecipientsAndWriteEmail(turn, remainingNames, (otherRecipients) =>
      writeEmail([recipient, ...otherRecipients]),
    )
  }
  return (
    performOrAskWhichRow(turn, found, getContactName, (_later, contact) =>
      addRecipientAndWriteEmail(contact),
    ) ?? addRecipientAndWriteEmail(findContactByName(turn, recipientName))
  )
}

function createEmailDraftAnswer(
  turn: Turn,
  recipients: readonly Recipient[],
  subject: string,
  body: string,
  requestedChanges: readonly string[],
): Answer {
  const to = recipients
    .map(({ name, email }) => (email ? `${name} (${email})` : name))
    .join(' and ')
  const first = recipients.map(({ name }) => name.split(' ')[0]).join(' and ')
  const letter = `Hello ${first},\n\n${toSentence(body)}\n\nBest regards,\n${ACCOUNT.name}`
  const text = requestedChanges.reduce(
    (it, wish) => reviseText(it, wish) ?? reviseText(it, `add ${wish}`) ?? it,
    letter,
  )
  return showDraftAndOfferToSave(turn, {
    to,
    subject: shortenToTitle(subject.replace(ASKING, '')),
    text,
  })
}

/**
 * Turns the user's request into the text of an email. "Email Dana that we start on Monday" results
 * in "we start on Monday", and "Email Dana and ask for a date" in "could you give us a date?".
 */
export function buildEmailBody(
  userRequest: string,
  wordBeforeMessage: string,
  messageText: string,
): string {
  const phrase = messageText.replace(ASKING, '. Could you also send us $1?')
  if (/^["“]?thank\b/i.test(userRequest)) return `thank you for ${phrase}`
  if (/^(?:that|to say)\b/.test(wordBeforeMessage)) return messageText
  if (wordBeforeMessage === 'and')
    return messageText.replace(/^ask (?:for|about) (.+)/i, 'could you give us $1?')
  return `I’m writing about ${phrase === messageText ? `${messageText}. [What you want to say]` : phrase}`
}

/**
 * Finds a contact by name. People with this name take precedence over people who work for a company
 * with this name.
 */
export function findContactByName({ world }: Turn, name: string) {
  const all = world.use(contacts).all()
  const [called] = findRowsByName(all, name, getContactName)
  return called ?? all.find(({ email, company }) => containsWords(`${email}, ${company}`, name))
}

export const getNamesOfContactsAtCompany = ({ world }: Turn, name: string) =>
  world
    .use(contacts)
    .all()
    .filter(({ company }) => containsWords(company, name))
    .map(getContactName)

const toSentence = (words: string) => capitalize(words.replace(/[^.!?\]]$/, '$&.'))
