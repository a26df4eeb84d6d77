import { NO_SPEECH_MESSAGE } from '../company/speech.ts'
import { startSampleWebResearch, getSampleWebSearchAnswer } from '../features/chat/skills.ts'
import { answerFromFiles } from '../features/files/answerFromFile.ts'
import { reviewDocument } from '../features/review/skills.ts'
import { Refusal } from '../world/refusal.ts'
import type { Answer, Turn } from './answer.ts'
import { DEMOS } from './demos.ts'
import { explainCommandFromHelpGuide, answerHowToQuestion } from './guide.ts'
import { listDemoCommands, createHelpAnswer, answerUnknownRequest } from './help.ts'
import { answerFromRecords } from './lookUp.ts'
import { isQuestion } from './request.ts'
import {
  askForDetails,
  convertCorrectionToCommand,
  answerFollowUp,
  followUpContextsByThread,
  getContextWithoutPendingQuestion,
  answerQuestionAboutLastRecord,
  replaceOrdinalWithChoiceTitle,
  YES_PATTERN,
  type FollowUpContext,
} from './next.ts'
import { SKILLS, type Skill } from './skills.ts'
import smallTalk from './smallTalk.ts'
import { attachFollowUpForChangedRecord } from './answerAboutEntries.ts'
import { performOrAskToConfirm } from './performOrAskToConfirm.ts'

/**
 * Creates the assistant's answer to a message. The assistant answers questions from the company's
 * records, and can perform the same actions as the app's panels.
 */
export function createAssistantAnswer(turn: Turn): Answer {
  const contextByThread = turn.world.use(followUpContextsByThread)
  const { person, it, called, handleCommand, describeRecord } =
    contextByThread.get(turn.threadId) ?? {}
  const answer = attachFollowUpForChangedRecord(turn, answerRequest(turn))
  // Remember which record "it" refers to if the user has said "yes", or if the answer has neither
  // events nor its own context for follow-ups.
  const isSame =
    YES_PATTERN.test(normalizeRequestWording(turn.text)) || !(answer.next ?? answer.events)
  contextByThread.set(turn.threadId, {
    ...(person && { person }),
    ...(isSame &&
      it &&
      called &&
      handleCommand &&
      describeRecord && { it, called, handleCommand, describeRecord }),
    ...answer.next,
    ...(answer.events?.some(({ type }) => type === 'resource_changed') && { isMade: true }),
  })
  return turn.missingFiles.length > 0 ? addMissingFilesNotice(answer, turn) : answer
}

function answerRequest(turn: Turn): Answer {
  const command = turn.text
    .replace(/\n\[Attached: .*$/s, '')
    .trim()
    .toLowerCase()
  const demo = Object.hasOwn(DEMOS, command) ? DEMOS[command] : undefined
  if (demo) return demo.answer(turn)
  if (command === 'demo') return listDemoCommands()
  if (turn.quickAction === 'deep_research') return startSampleWebResearch(turn)
  if (turn.quickAction === 'review_document') return reviewDocument(turn)
  const sentence = normalizeRequestWording(turn.text)
  const { step, choices } = turn.world.use(followUpContextsByThread).get(turn.threadId) ?? {}
  if (step && step !== sentence.toLowerCase() && YES_PATTERN.test(sentence))
    return answerRequest({ ...turn, text: step })
  if (turn.files.length === 0 && UNFINISHED_SENTENCE.test(sentence) && !isQuestion(sentence))
    return askForDetails(['what should it be about'], (nextTurn, words) => {
      nextTurn.world.use(followUpContextsByThread).delete(nextTurn.threadId)
      return answerRequest({ ...nextTurn, text: `${sentence} ${words}` })
    })
  if (REQUEST_WITHOUT_NAME.test(sentence))
    return askForDetails(
      ['what should I write down'],
      (nextTurn, words) => answerRequest({ ...nextTurn, text: `${sentence}: ${words}` }),
      { isToDo: /task$/i.test(sentence) },
    )
  if (turn.quickAction === 'web_search')
    return getSampleWebSearchAnswer(sentence.replace(/^search the web for:? /i, ''))
  if (turn.files.length === 0 && HELP.test(sentence)) return createHelpAnswer()
  const sentenceWithChoice = replaceOrdinalWithChoiceTitle(turn, sentence)
  try {
    return (
      answerFollowUp(turn, sentence) ??
      (ALL_BUT.test(sentence) ? { text: NO_EXCEPTIONS } : null) ??
      (sentenceWithChoice === sentence
        ? null
        : keepPreviousChoices(answerRequest({ ...turn, text: sentenceWithChoice }), choices)) ??
      answerCorrection(turn, sentence) ??
      performCommandOnPreviousRecord(turn, sentence) ??
      answerWithMatchingSkill(SKILLS, turn, sentence) ??
      answerHowToQuestion(turn, sentence) ??
      answerFromRecords(turn, sentence) ??
      answerFromFiles(
        turn.files.length > 0 ? turn.files : getFilesForFollowUpQuestion(turn, sentence),
        sentence,
      ) ??
      answerSmallTalk(turn, sentence) ??
      explainCommandFromHelpGuide(turn, sentence) ??
      answerQuestionAboutLastRecord(turn, sentence) ?? {
        ...answerUnknownRequest(turn, sentence),
        next: getContextWithoutPendingQuestion(turn),
      }
    )
  } catch (error) {
    // A `Refusal` is an error with a message for the user, for example about invalid fields. Show
    // this message as the answer.
    if (error instanceof Refusal) return { text: error.message }
    throw error
  }
}

/**
 * Keeps the list of choices for the next message: after "pause the second one", "the first one"
 * still refers to the same list.
 */
const keepPreviousChoices = (answer: Answer, choices: FollowUpContext['choices'] = []): Answer =>
  (answer.next ?? answer.events) ? { ...answer, next: { choices, ...answer.next } } : answer

/**
 * Performs commands such as "cancel it" on the record of the previous answer, by replacing "it"
 * with the record's title. Excludes "schedule it", because it would create an appointment if the
 * answer was about a newsletter.
 */
function performCommandOnPreviousRecord(turn: Turn, sentence: string): Answer | null {
  const { it, called: about } = turn.world.use(followUpContextsByThread).get(turn.threadId) ?? {}
  const [said = '', begin] =
    /^((?:add|create|make) an? \w+ (?:to|(?:out )?of|from|about)|(?!(?:schedule|book) )\w+(?: \w+)?) it\b/i.exec(
      sentence,
    ) ?? []
  const text = `${begin} “${it}”${sentence.slice(said.length)}`
  return it && begin ? answerWithMatchingSkill(SKILLS, { ...turn, text, about }, text) : null
}

/**
 * Handles messages that only correct the record that was just created or changed, such as "next
 * Friday". A question such as "Tuesday?" changes nothing.
 */
function answerCorrection(turn: Turn, sentence: string): Answer | null {
  const { isMade } = turn.world.use(followUpContextsByThread).get(turn.threadId) ?? {}
  const wish = isMade && !turn.text.includes('?') && convertCorrectionToCommand(sentence)
  return wish && wish !== sentence ? answerRequest({ ...turn, text: wish }) : null
}

const getFilesForFollowUpQuestion = ({ world, threadId }: Turn, sentence: string) =>
  (isQuestion(sentence) && world.use(followUpContextsByThread).get(threadId)?.files) || []

/** Matches unfinished sentences that a button has inserted, such as "Create a video about". */
const UNFINISHED_SENTENCE = /^[^.]+(?:(?<! file):| about| of| for)$|^remind me$/i
const REQUEST_WITHOUT_NAME =
  /^(?:add|create|make|new)(?: an?| another)?(?: new)? (?:appointment|client|contact|customer|event|meeting|supplier|task|vendor)$/i
const HELP = /^(?:help|what can you do(?: for .+)?|who are you|what is this)$/i

/**
 * Matches commands with an exception, such as "delete all reminders except this one". They are
 * refused, because the assistant might delete exactly that one.
 */
const ALL_BUT =
  /^(?:approve|archive|cancel|clear|close|complete|delete|finish|mark|pause|remove|resume|stop)\b[^:“"]*\b(?:except|apart from|(?:all|each|every\w*)\b[^:“"]*\bbut)\b/i
const NO_EXCEPTIONS =
  'I can’t handle exceptions like that, so I haven’t changed anything. Tell me which ones you mean, one at a time.'

/**
 * Answers small talk such as "thanks", and keeps the follow-up context, so that the user can still
 * choose from the previous list.
 */
function answerSmallTalk(turn: Turn, sentence: string): Answer | null {
  const answer = answerWithMatchingSkill(smallTalk, turn, sentence)
  return (
    answer && { next: turn.world.use(followUpContextsByThread).get(turn.threadId) ?? {}, ...answer }
  )
}

function answerWithMatchingSkill(
  skills: readonly Skill[],
  turn: Turn,
  sentence: string,
): Answer | null {
  for (const skill of skills) {
    const match = skill.pattern.exec(sentence)
    const answer =
      match &&
      performOrAskToConfirm(turn, sentence, removeCapturedText(match), (it) =>
        skill.answer(it, ...match.slice(1).map(removeSurroundingQuotes)),
      )
    if (answer) return answer
  }
  return null
}

/**
 * Removes the text of the capture groups from a match. The groups contain the description of a
 * record, so only the words of the command are left.
 */
const removeCapturedText = ([all, ...caught]: RegExpExecArray) =>
  caught.reduce((left, group) => (group ? left.replace(group, ' ') : left), all)

/**
 * Removes the quotation marks around the text of a capture group. Groups that matched nothing stay
 * undefined.
 */
const removeSurroundingQuotes = (words: string) => words && words.replace(QUOTED, '$1')
const QUOTED = /^["“]([^"“”]+)["”]$/

/**
 * Matches the message that the app sends if a follow-up arrives too late for the running request.
 * If that request was a question, it is asked again with the added detail.
 */
const LATE_FOLLOW_UP =
  /^Continue my unfinished request\b[^]*?(?:\n\nOriginal request:\n([^]*?))?\n\nAdded detail:\n([^]*)$/

/**
 * Matches questions such as "Pause it?", which ask for advice and aren't commands. Texts with a
 * colon don't match, because the question after it is part of a message to someone else.
 */
const CONFIRMATION_QUESTION =
  /^(?:activate|archive|cancel|complete|delete|pause|remove|resume|stop)\b[^:]*\?$/i

/** Reduces "Could you open my tasks, please?" to "open my tasks". */
const normalizeRequestWording = (text: string) =>
  text
    .replace(NO_SPEECH_MESSAGE, '')
    .replace(LATE_FOLLOW_UP, (_all, request: string, detail: string) =>
      isQuestion(request) ? `${request.replace(/[?.!]*$/, '')} ${detail}` : detail,
    )
    .trim()
    .replace(QUOTED, '$1')
    .replace(/^(?:hey |ok |okay )?quorvin[,:!]? +/i, '')
    .replace(CONFIRMATION_QUESTION, 'should I $&')
    .replace(
      /^(?:please|pls|(?:can|could|would|will) you(?: (?:please|pls))?|i (?:want|would like|need) to) +/i,
      '',
    )
    .replace(/^remind me (?=(?:what|who|whom|whose|where|which|why|how)\b)/i, '')
    .replace(/(?:,? (?:please|pls))?[.!?\s]*$/i, '')
    // Turns "Put this on my list: order nails" into "put order nails on my list".
    .replace(
      /^(add|put) (?:(?:this|that|these|it|the following) )?((?:to|on|in|into) [^:]+?)(?::| -) (.+)$/i,
      '$1 $3 $2',
    )

function addMissingFilesNotice(answer: Answer, { files, missingFiles }: Turn): Answer {
  const failed = missingFiles.map((name) => ({ name, status: 'failed' }))
  const stored = files.map(({ content }) => ({ name: content.name, status: 'indexed' }))
  const summary = { indexed: files.length, extracted: 0, partial: 0, failed: failed.length }
  return {
    ...answer,
    text: `${missingFiles.join(' and ')} didn’t come through. Please attach it again.\n\n${answer.text}`,
    events: [
      { type: 'upload_status', summary, files: [...failed, ...stored] },
      ...(answer.events ?? []),
    ],
  }
}
