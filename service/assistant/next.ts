import conversations from '../features/chat/conversations.ts'
import type { StoredFile } from '../features/files/files.ts'
import type { World } from '../world/world.ts'
import type { Answer, Turn } from './answer.ts'
import { reviseText } from './revise.ts'
import {
  parseDateRangeIfOnlyTime,
  parseTimeOfDay,
  findTimePhrases,
  removeTimePhrases,
} from './spans.ts'
import { capitalize, containsWords } from './words.ts'

/**
 * What the user's next message can refer to in the previous answer, as in "yes", "the first one" or
 * "make it shorter".
 */
export interface FollowUpContext {
  /** Performs what the answer has suggested. Called if the user replies "yes" or "go ahead". */
  yes?: (turn: Turn) => Answer
  /**
   * The next step that the answer has suggested, such as "draft a reminder". If the answer hasn't
   * asked a question, the reply "yes" starts this step.
   */
  step?: string
  /**
   * The yes-or-no question at the end of the answer. It is asked again after the user has changed a
   * draft.
   */
  question?: string
  /**
   * The items that the answer has listed, in the same order. The user can refer to them, for
   * example with "the first one".
   */
  choices?: readonly Choice[]
  /**
   * The text that the answer has drafted, and how to save it. The user can change it, for example
   * with "make it shorter".
   */
  draft?: Draft
  /** Handles the user's next message if the answer has asked for information. */
  reply?: (turn: Turn, words: string) => Answer | null
  /**
   * Whether the answer has asked for the title of a new task. The reply "book a crane" then becomes
   * the title, instead of being handled as a command.
   */
  isToDo?: boolean
  /**
   * Changes the record that the answer has described. Handles messages such as "mark it as done".
   */
  handleCommand?: (turn: Turn, sentence: string) => Answer | null
  /**
   * Describes the current state of the record that the answer was about. Handles questions such as
   * "Is it done?".
   */
  describeRecord?: (turn: Turn, sentence: string) => Answer
  /** The title of the record that "it" refers to, as in "cancel it". */
  it?: string
  /** The kind of record that "it" refers to, such as "appointments". */
  called?: string
  /**
   * Whether the answer has just created or changed the record that "it" refers to. The message
   * "next Friday" then changes the date of this record.
   */
  isMade?: boolean
  /** The files that the answer was about. Further questions can refer to them. */
  files?: readonly StoredFile[]
  /**
   * Set if the user is talking to another person in this conversation. All messages that don't
   * address the assistant are then sent to this person.
   */
  person?: (turn: Turn) => Answer
}

interface Choice {
  title: string
  answer: (turn: Turn) => Answer
}

interface Draft {
  text: string
  keep?: (turn: Turn, text: string) => void
}

/** The follow-up context of the last answer in each conversation, by thread id. */
export const followUpContextsByThread = (_world: World) => new Map<number, FollowUpContext>()

/** Handles a message that refers to the previous answer. Returns null for any other message. */
export function answerFollowUp(turn: Turn, sentence: string): Answer | null {
  const context = turn.world.use(followUpContextsByThread).get(turn.threadId) ?? {}
  const {
    yes,
    question,
    choices = [],
    reply,
    isToDo,
    handleCommand,
    it,
    describeRecord,
    person,
  } = context
  if (person && !/^(?:hey |ok )?quorvin\b/i.test(turn.text)) return person(turn)
  if (yes && (YES_PATTERN.test(sentence) || isAgreementRepeatingQuestion(sentence, question)))
    return yes(turn)
  if (YES_PATTERN.test(sentence) || /^the \w+ one$/i.test(sentence)) {
    if (reply) return { text: 'Tell me in a few words, and I’ll get started.', next: context }
    if (choices.length > 0 && !it && YES_PATTERN.test(sentence))
      return { text: 'Which one? Say “the first one” or its name.', next: context }
  }
  const isCommand = it && !question && /^cancel it$/i.test(sentence)
  if (NO_PATTERN.test(sentence) && !isCommand) return { text: 'All right, I’ll leave it as it is.' }

  const choice = getMentionedChoice(choices, sentence)
  if (choice) {
    const answer = choice.answer(turn)
    return { ...answer, next: { choices, ...answer.next } }
  }
  if (WISH_PATTERN.test(sentence) && !convertCorrectionToCommand(sentence))
    return rewriteDraftOrLastAnswer(turn, context, sentence)
  // Return null for commands about a record of the previous list, such as "pause the first one".
  // The caller handles them.
  if (replaceOrdinalWithChoiceTitle(turn, sentence) !== sentence) return null
  // A question isn't a reply to the previous answer. A text like "Subject: Is your roof ready?" can
  // be a reply, because its question mark follows a colon.
  const isNew = REQUEST.test(sentence) || (!isToDo && isUnambiguousCommand(sentence))
  const isReply = reply && !/^[^:]*\?/.test(turn.text) && !isNew
  // If files are attached, the message is about them, and not about the previous record.
  const isAbove = turn.files.length === 0
  const directAnswer =
    (isReply ? reply(turn, sentence) : null) ?? (isAbove && handleCommand?.(turn, sentence))
  if (directAnswer || !/^(?:is|was|has|does|did) it\b/i.test(sentence)) return directAnswer || null
  return describeRecord?.(turn, sentence) ?? null
}

/**
 * Turns a correction of the record that was just created, such as "make it Friday" or "it was $25",
 * into a command, such as "Move it to Friday". Returns null for other messages.
 */
export function convertCorrectionToCommand(sentence: string): string | null {
  const words = sentence.replace(CORRECTION_START, '')
  if (parseDateRangeIfOnlyTime(words) ?? (parseTimeOfDay(words) && !removeTimePhrases(words)))
    return `Move it to ${words}`
  return words !== sentence && AMOUNT_PATTERN.test(words) ? `Change it to ${words}` : null
}
const CORRECTION_START =
  /^(?:(?:no|oh|sorry|actually),? )*(?:(?:make|change|move) (?:it|that)(?: to)? |(?:it|that) (?:was|is|should be) )?/i
const AMOUNT_PATTERN = /^\$?\d[\d.,]*(?: ?\$| dollars?)?$/i

/**
 * Returns the follow-up context without the assistant's open question. Called after a message that
 * wasn't understood, because a later "yes" may refer to something else.
 */
export function getContextWithoutPendingQuestion({ world, threadId }: Turn): FollowUpContext {
  const context = world.use(followUpContextsByThread).get(threadId) ?? {}
  const { yes: _yes, question: _question, step: _step, ...remainingContext } = context
  return remainingContext
}

/** Replaces "the second one" in "pause the second one" with the title from the previous list. */
export function replaceOrdinalWithChoiceTitle({ world, threadId }: Turn, sentence: string): string {
  const { choices = [] } = world.use(followUpContextsByThread).get(threadId) ?? {}
  return sentence.replace(CHOICE_PATTERN, (said) => {
    const title = getMentionedChoice(choices, said)?.title
    return title ? `“${title}”` : said
  })
}

export function answerQuestionAboutLastRecord(turn: Turn, sentence: string): Answer | null {
  const { describeRecord } = turn.world.use(followUpContextsByThread).get(turn.threadId) ?? {}
  return (/\bits?\b/i.test(sentence) && describeRecord?.(turn, sentence)) || null
}

export const YES_PATTERN =
  /^(?:(?:yes|yep|yeah|sure|ok|okay|fine|go ahead|do|do (?:it|that|so)|send (?:it|them)|approved?(?: it)?|looks good)(?:[,.!]? |$))+$/i

/**
 * Returns whether the user has repeated the assistant's question, as in "Yes, cancel it" after
 * "Should I cancel it?"
 */
const isAgreementRepeatingQuestion = (sentence: string, question = '') =>
  question.toLowerCase() === `should i ${sentence.replace(AGREED, '').toLowerCase()}?`
const AGREED = /^(?:yes|yep|yeah|sure|ok|okay)[,.!]? /i

const NO_PATTERN =
  /^(?:no|nope|never mind|not now|cancel|cancel it|leave it|(?:no,? )?don[’']?t)(?:,? thanks?(?: you)?)?$/i

/** Matches messages that end a series of questions, such as "that's all". */
export const STOP_PATTERN =
  /^(?:stop|quit|end|enough|that(?: is|[’']s) (?:all|it|enough)|no more)\b/i

/** Matches messages that start a new request, even if the assistant has just asked a question. */
const REQUEST = new RegExp(
  `^(?:${[
    'open|show|go to|read my|summarize|help|what|which|who|when|where|how|find|review|search|remind me',
    '(?:add|create|make|draft|write|delete) (?:an?|my|the|me)',
    'log \\d[\\d.,]* hours?|i (?:have )?spent',
    '(?:add|put) .* (?:my|our|the) (?:\\w+ )?(?:list|calendar|tasks)',
    '(?:archive|cancel|delete|pause|remove|rename|resume|stop) (?:it|this|that|them)',
  ].join('|')}) ?\\b`,
  'i',
)

/**
 * Returns whether a sentence is clearly a command, and not the answer to a question. "Cancel my
 * meeting" and "book a visit" are commands, but "book more visits" can be a goal.
 */
const isUnambiguousCommand = (sentence: string) =>
  COMMAND_PATTERN.test(sentence) ||
  (/^(?:book|cancel|move|pause|schedule) /i.test(sentence) && findTimePhrases(sentence).length > 0)
const COMMAND_PATTERN =
  /^(?:(?:cancel|move|pause) (?:my|our|the) \S|(?:book|schedule) an? (?:\w+ )?(?:appointment|call|meeting|visit)\b)/i

const WISH_PATTERN =
  /^(?:(?:make|write|keep|say) it\b|make (?:this|that) \w+er\b|(?:shorter|friendlier|warmer|go deeper|without the last)\b|(?:add|mention|include) that\b)/i

const ORDINALS = ['first', 'second', 'third', 'fourth', 'fifth', 'sixth']
const CHOICE_PATTERN = new RegExp(`\\bthe (?:${ORDINALS.join('|')}|last) one\\b`, 'i')
const ORDINAL_CHOICE =
  /^(?:(?:open|show me|take|tell me (?:more )?about) )?(?:the )?(?:number )?(?:(\d)|(first|second|third|fourth|fifth|sixth)|(last))(?: one)?$/i

function getMentionedChoice(choices: readonly Choice[], sentence: string): Choice | undefined {
  const [, digit, word, last] = ORDINAL_CHOICE.exec(sentence) ?? []
  if (digit) return choices[Number(digit) - 1]
  if (word) return choices[ORDINALS.indexOf(word.toLowerCase())]
  if (last) return choices.at(-1)
  // Ignore slash commands such as "/storm-watch": they start a routine, and never choose an item
  // from the list.
  const name = sentence.replace(/^(?:the|an?) (.+) one$/i, '$1')
  const matchingChoices = choices.filter(
    ({ title }) => !/^\//.test(sentence) && containsWords(title, name),
  )
  return matchingChoices.length === 1
    ? matchingChoices[0]
    : matchingChoices.find(({ title }) => containsWords(sentence, title))
}

/**
 * Changes the draft in the previous answer as the user asks. Without a draft, changes the text of
 * the answer.
 */
function rewriteDraftOrLastAnswer(
  turn: Turn,
  context: FollowUpContext,
  instruction: string,
): Answer {
  const { world, threadId } = turn
  const answers = world.use(conversations).getMessages(threadId)
  const last = answers.findLast(({ role }) => role === 'assistant')?.message
  // The previous answer only reports that a record was created or changed. Rewriting this answer
  // wouldn't change the record, so tell the user to do that in its panel.
  if (context.isMade && context.it && !context.draft)
    return {
      text: `I can’t change “${context.it}” that way from here. Try it in its panel.`,
      next: context,
    }
  const { text: written = last, keep }: Partial<Draft> = context.draft ?? {}
  if (!written) return { text: 'There’s nothing to change yet. Ask me to write something first.' }
  const text = reviseText(written, instruction)
  if (!text)
    return {
      text: 'I can make it shorter or friendlier, remove the last paragraph, or add a sentence. The local assistant can’t do more than that.',
      next: context,
    }
  keep?.(turn, text)
  const revisedAnswer = createDraftAnswer('I’ve changed it:', text, keep)
  const answer = { ...revisedAnswer, next: { ...context, ...revisedAnswer.next } }
  const { yes, question } = context
  return yes && question ? addYesNoQuestion(answer, question, yes) : answer
}

/** Adds a question to an answer, and the action that "yes" performs. */
export const addYesNoQuestion = (
  answer: Answer,
  question: string,
  handleYes: (turn: Turn) => Answer,
): Answer => ({
  ...answer,
  text: `${answer.text}\n\n${question}`,
  next: { ...answer.next, yes: handleYes, question },
})

/**
 * Returns an answer that asks for the information that is needed to perform a request. The user's
 * next message is handled as the reply.
 */
export const askForDetails = (
  questions: readonly string[],
  handleReply: (turn: Turn, words: string) => Answer | null,
  additionalContext: FollowUpContext = {},
): Answer => ({
  text: formatQuestions(questions.map((it) => `${capitalize(toDirectQuestion(it))}?`)),
  next: { reply: handleReply, ...additionalContext },
})

const formatQuestions = (questions: readonly string[]) =>
  questions.length === 1
    ? questions.join('')
    : `I have a few questions first:\n\n${questions.map((it) => `- ${it}`).join('\n')}\n\nYou can answer them in one message.`

/**
 * Turns an indirect question into a direct one: "what I need to make" becomes "what do you need to
 * make".
 */
const toDirectQuestion = (indirectQuestion: string) =>
  indirectQuestion
    .replace(/^(what|who|which \w+) i\b/i, '$1 do you')
    .replace(/^whether i\b/i, 'do you')
    .replace(/^(what|who) it is\b/i, '$1 is it')

/**
 * Follow-up context that sends the user's next messages to the other person in the conversation.
 * The assistant doesn't answer them.
 */
export const FORWARD_TO_PERSON: FollowUpContext = {
  person: () => ({ text: '', json: { human_message: true } }),
}

/** Creates an answer with a draft that the user can change. `saveDraft` saves the changes. */
export const createDraftAnswer = (
  intro: string,
  text: string,
  saveDraft?: (turn: Turn, text: string) => void,
): Answer => ({
  steps: ['Writing it up now…'],
  text: `${intro}\n\n${toMarkdownQuote(text)}`,
  next: { draft: { text, ...(saveDraft && { keep: saveDraft }) } },
})

/** A Markdown quote that keeps all line breaks. */
const toMarkdownQuote = (text: string) => text.replaceAll(/^.*$/gm, '> $&  ')
