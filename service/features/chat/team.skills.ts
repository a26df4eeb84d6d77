import type { Answer, Turn } from '../../assistant/answer.ts'
import { followUpContextsByThread, FORWARD_TO_PERSON } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize, containsWords } from '../../assistant/words.ts'
import { CUSTOMERS } from '../../company/company.ts'
import session from '../app/session.ts'
import { draftEmail } from '../email/writing.ts'
import people, { type Person } from '../users/people.ts'
import conversations from './conversations.ts'

const skills: Skill[] = [
  {
    pattern: /^@([\p{L}\d._-]+)[,:]? ([^]+)$/u,
    answer: messageTeammateOrDraftEmail,
  },
  {
    example: 'Ask Tom to bring the ladder',
    pattern:
      /^(?:tell|ask) (.+?) (?:that |(?=to |(?:who|when|where)(?:[’']s)? |whether |if |for ))([^]+)$/i,
    answer: messageTeammateOrDraftEmail,
  },
  {
    // "Tell Dana the keys are in the van". The recipient is a name, because "tell me the time" and
    // "tell the team the time" are other requests.
    pattern:
      /^(?:[Tt]ell (\p{Lu}\p{L}+(?: \p{Lu}\p{L}+)*) (?=(?:the|my|our|we|I) )|[Ll]et (.+?) know (?!(?:about|as soon as|how|if|once|what|when|where|whether|which|who|why)\b)(?:that )?)([^]+)$/u,
    answer: (turn, nameAfterTell, nameAfterLet, words) =>
      messageTeammateOrDraftEmail(turn, nameAfterTell || nameAfterLet, words),
  },
]
export default skills

function messageTeammateOrDraftEmail(turn: Turn, name = '', words = ''): Answer | null {
  const { world } = turn
  const currentUserId = world.use(session).user.id
  const teammates = world
    .use(people)
    .getTeam()
    .filter(({ id }) => id !== currentUserId)
  const recipients = /^(?:the |my )?(?:team|crew|everybody)$/i.test(name)
    ? teammates
    : teammates.filter(
        (it) => containsWords(it.name, name) || containsWords(it.preferred_name, name),
      )
  // Take the message from the original text, which still has its question mark.
  const begin = turn.text.indexOf(words)
  const isAsked = /\bask\b/i.test(turn.text.slice(0, begin))
  const text = capitalize(
    isAsked ? toDirectQuestion(words) : turn.text.slice(begin).trim().replace(/^to /i, 'please '),
  )
  return recipients.length === 0
    ? draftEmailToCustomer(turn, name, text)
    : sendMessageToPeople(turn, recipients, text)
}

/**
 * Turns an instruction into a question to the recipient: "to bring the ladder" becomes "could you
 * bring the ladder?", and "whether Friday suits her" becomes "could you tell us whether Friday
 * suits you?". In "to call her", "her" is someone else and isn't changed.
 */
const toDirectQuestion = (words: string) =>
  `could you ${(/^to /i.test(words) ? words.slice(3) : toSecondPerson(words))
    .replace(/^for /i, 'send us ')
    .replace(/^(?=(?:(?:who|when|where)(?:[’']s)?|whether|if) )/i, 'tell us ')}?`

const toSecondPerson = (words: string) =>
  words
    .replaceAll(
      /\b(?:he|she|they)(?= (?:can|could|will|would|may|might|should|must|had|did)\b)/gi,
      'you',
    )
    .replaceAll(/\b(?:he|she) (is|has)\b/gi, (_said, verb) =>
      verb === 'is' ? 'you are' : 'you have',
    )
    .replaceAll(/\b(?:him|her|them)\b(?! \w)/gi, 'you')

/** Starts a conversation with these people, in which the assistant doesn't answer. */
export function sendMessageToPeople(
  { world }: Turn,
  recipients: readonly Person[],
  text: string,
): Answer {
  const names = recipients.map(({ preferred_name }) => preferred_name).join(', ')
  const { threads, addMessage } = world.use(conversations)
  const { id } = threads.add({
    title: `Message to ${names}`,
    readers: recipients.map((it) => it.id),
  })
  addMessage(id, { role: 'user', message: text, author_id: world.use(session).user.id })
  world.use(followUpContextsByThread).set(id, FORWARD_TO_PERSON)
  return {
    steps: ['Sending your message…'],
    text: `I’ve sent this to ${names}: “${text}” You’ll find the reply in [your conversation](/v2/chat?thread=${id}).`,
  }
}

/**
 * Drafts an email with the message if the recipient is a customer, because customers can't read
 * conversations here.
 */
function draftEmailToCustomer(turn: Turn, name: string, text: string): Answer | null {
  const customer = CUSTOMERS.find((it) => containsWords(`${it.name}, ${it.company}`, name))
  return customer ? draftEmail(turn, [customer.name], text, text) : null
}
