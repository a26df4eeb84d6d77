import { parseDateRangeOrAge, type Span } from './spans.ts'

/** The parts of a request that are needed to look up records. */
export interface Request {
  /**
   * The request without additional instructions such as "Do not send anything". Requests that the
   * app suggests often end with these.
   */
  sentence: string
  /**
   * What the user wants the assistant to do: `sentence` without questions, and without parts such
   * as "don't pause it".
   */
  wish: string
  /**
   * The part of the request that asks to create something, such as "create a reminder …". Null if
   * the user doesn't want to create anything.
   */
  newThing: string | null
  /** Whether the user wants to change or send something. A list isn't a useful answer then. */
  isCommand: boolean
  /**
   * Details that the assistant should ask the user about before it starts, such as ["goal",
   * "subject direction", "content sources"].
   */
  asks: readonly string[]
  /** The user's answer to the questions in `asks`. */
  details?: string
  /** The days that the request is about. */
  span: Span | null
  /**
   * Whether the user asks what is new. `span` then refers to the days on which records were
   * changed.
   */
  isAboutNews: boolean
}

export function parseUserRequest(text: string): Request {
  const sentences = text.replaceAll(/\s+/g, ' ').split(/(?<=[\p{L}\d”")][.;:?!]) (?=\p{L})/u)
  const relevantSentences = sentences.filter(
    (sentence, index) => index === 0 || !INSTRUCTION_PATTERN.test(sentence),
  )
  const sentence = relevantSentences.join(' ')
  const asked = QUESTION_PATTERN.exec(text)?.[1] ?? ''
  const isAsking = isQuestion(sentence)
  const making = isAsking ? null : CREATE_VERBS.exec(sentence)
  return {
    sentence,
    wish: sentence
      .split(/(?<=[.;?!]) |, (?:and |then )+/)
      .filter(
        (part) =>
          !isQuestion(part) && !NEGATED_PATTERN.test(part.replaceAll(/[“"][^”"]*[”"]/g, '')),
      )
      .join(' '),
    newThing: making && sentence.slice(making.index),
    isCommand:
      !isAsking && !making && (CHANGE_VERBS.test(sentence) || CHANGED_PATTERN.test(sentence)),
    asks: asked
      .split(/, (?:and |or )?| and /)
      .map((it) => it.replace(/^(?:my|the|about|for) /, ''))
      .filter(Boolean),
    span: parseDateRangeOrAge(sentence.replace(REPORTED_SPEECH, '')),
    isAboutNews: NEWS_PATTERN.test(sentence),
  }
}

/**
 * Matches reported speech, whose dates don't describe the record: in "answer my email that we come
 * today", the email isn't from today.
 */
const REPORTED_SPEECH =
  /(?<=^(?:answer|reply|respond|tell|write)\b.*) that (?:i|we|you|they|it|the|our)\b.*/i

/**
 * Matches sentences that aren't commands, such as "don't pause it" and "if it rains, pause it".
 * Ignores text after "that" or a colon, which is meant for someone else: "answer that we can't
 * come".
 */
const NEGATED_PATTERN =
  /^(?:if|unless|i wonder)\b|^(?:(?!\bthat\b)[^:])*\b(?:not|never|cannot|\w+n[’']t|(?:ca|did|do|does|is|wo)nt)\b/i

const INSTRUCTION_PATTERN =
  /^(?:do not|don[’']t|use (?:the |only )?(?:existing|saved|its|that|available|current|tools)|preserve|keep|treat|ask|confirm|read (?:the|its|both|that)|reread|refresh only|review changes|discuss|include the|sensitive|leave|unknown)\b/i
const QUESTION_PATTERN =
  /\bask (?:me )?(?:only )?(?:for |about |(?=(?:what|which|when|who|where)\b))(.+?)(?: before\b| if\b| only\b|[.;]|$)/i
const NEWS_PATTERN =
  /\b(?:new|news|changed?|changes|updated|added|recent|recently|lately|latest|happened)\b/i

export const isQuestion = (sentence: string) =>
  /^(?:give me|show|what|who|whom|whose|which|when|where|why|how|any|tell me|find|am|is|are|was|were|has|have|had|did|do|does|can|could|should|shall|will|would|must|may (?:i|we))\b/i.test(
    sentence,
  )

/**
 * Returns a pattern that matches one of these verbs at the start of a sentence, or after an
 * introduction such as "Using the saved invoice 2032, …".
 */
const createVerbPattern = (spaceSeparatedVerbs: string) =>
  new RegExp(
    `(?:^|[,:;.] |\\band )(?:then |help me )?(?:${spaceSeparatedVerbs.replaceAll(' ', '|')})\\b`,
    'i',
  )

const CREATE_VERBS = createVerbPattern(
  'write draft create make add plan prepare start new generate build design log request',
)
const CHANGE_VERBS = createVerbPattern(
  'approve archive assign cancel change clean close comment complete delete finish forward hand invite mark merge move pause pay post postpone publish put refund remove rename reply resend resume schedule send set share snooze stop submit sync unsubscribe update',
)

/**
 * Matches statements that count as commands. For example, "The shingles have arrived" asks the
 * assistant to mark them as received.
 */
const CHANGED_PATTERN = /\b(?:arrived|came in|finished|is done)\b/i

/**
 * Returns the title or topic of something that the user wants to create, such as "gutters" for
 * "write a post about gutters".
 */
export const findTitleInSentence = (sentence: string): string | undefined =>
  TITLES.map((pattern) => pattern.exec(sentence)?.[1]).find(Boolean)

const TITLES = [
  /[“"]([^”"]+)[”"]/,
  /: (.+?)[.?!]*$/,
  /\b(?:about|called|named|titled) (.+?)[.?!]*$/i,
  /\b(?:for|to|on) (.+?)[.?!]*$/i,
]
