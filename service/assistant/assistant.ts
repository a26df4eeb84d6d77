import { UNHEARD } from '../company/speech.ts'
import { researchWeb, searchWeb } from '../features/chat/skills.ts'
import { readFiles } from '../features/files/readFile.ts'
import { reviewDocument } from '../features/review/skills.ts'
import { Refusal } from '../world/refusal.ts'
import type { Answer, Turn } from './answer.ts'
import { DEMOS } from './demos.ts'
import { explain, howTo } from './guide.ts'
import { demoList, help, lost } from './help.ts'
import { lookUp } from './lookUp.ts'
import { isQuestion } from './request.ts'
import {
  askFirst,
  correctionIn,
  goOn,
  openEnds,
  stillOpen,
  tellAgain,
  withChoice,
  YES,
  type Next,
} from './next.ts'
import { SKILLS, type Skill } from './skills.ts'
import smallTalk from './smallTalk.ts'
import { withMade } from './tell.ts'
import { doOrConfirm } from './doOrConfirm.ts'

/** Answers questions from the company's records, and performs the same actions as the panels. */
export function think(turn: Turn): Answer {
  const open = turn.world.use(openEnds)
  const { person, it, called, told, again } = open.get(turn.threadId) ?? {}
  const answer = withMade(turn, answerTo(turn))
  // After a "yes", or an answer without follow-ups, "it" still refers to the same record.
  const isSame = YES.test(withoutPoliteness(turn.text)) || !(answer.next ?? answer.events)
  open.set(turn.threadId, {
    ...(person && { person }),
    ...(isSame && it && called && told && again && { it, called, told, again }),
    ...answer.next,
    ...(answer.events?.some(({ type }) => type === 'resource_changed') && { isMade: true }),
  })
  return turn.missingFiles.length > 0 ? withMissing(answer, turn) : answer
}

function answerTo(turn: Turn): Answer {
  const typed = turn.text
    .replace(/\n\[Attached: .*$/s, '')
    .trim()
    .toLowerCase()
  const demo = Object.hasOwn(DEMOS, typed) ? DEMOS[typed] : undefined
  if (demo) return demo.answer(turn)
  if (typed === 'demo') return demoList()
  if (turn.quickAction === 'deep_research') return researchWeb(turn)
  if (turn.quickAction === 'review_document') return reviewDocument(turn)
  const sentence = withoutPoliteness(turn.text)
  const { step, choices } = turn.world.use(openEnds).get(turn.threadId) ?? {}
  if (step && step !== sentence.toLowerCase() && YES.test(sentence))
    return answerTo({ ...turn, text: step })
  if (turn.files.length === 0 && UNFINISHED.test(sentence) && !isQuestion(sentence))
    return askFirst(['what should it be about'], (later, words) => {
      later.world.use(openEnds).delete(later.threadId)
      return answerTo({ ...later, text: `${sentence} ${words}` })
    })
  if (NAMELESS.test(sentence))
    return askFirst(
      ['what should I write down'],
      (later, words) => answerTo({ ...later, text: `${sentence}: ${words}` }),
      { isToDo: /task$/i.test(sentence) },
    )
  if (turn.quickAction === 'web_search')
    return searchWeb(sentence.replace(/^search the web for:? /i, ''))
  if (turn.files.length === 0 && HELP.test(sentence)) return help()
  const named = withChoice(turn, sentence)
  try {
    return (
      goOn(turn, sentence) ??
      (ALL_BUT.test(sentence) ? { text: NO_EXCEPTIONS } : null) ??
      (named === sentence ? null : withList(answerTo({ ...turn, text: named }), choices)) ??
      correctIt(turn, sentence) ??
      nameIt(turn, sentence) ??
      trySkills(SKILLS, turn, sentence) ??
      howTo(turn, sentence) ??
      lookUp(turn, sentence) ??
      readFiles(turn.files.length > 0 ? turn.files : filesAbove(turn, sentence), sentence) ??
      trySmallTalk(turn, sentence) ??
      explain(turn, sentence) ??
      tellAgain(turn, sentence) ?? { ...lost(turn, sentence), next: stillOpen(turn) }
    )
  } catch (error) {
    // For example, a record with invalid fields. The same checks apply to the assistant and the
    // app.
    if (error instanceof Refusal) return { text: error.message }
    throw error
  }
}

/** After "pause the second one", "the first one" still refers to the same list. */
const withList = (answer: Answer, choices: Next['choices'] = []): Answer =>
  (answer.next ?? answer.events) ? { ...answer, next: { choices, ...answer.next } } : answer

/**
 * "Cancel it" refers to the record of the previous answer. "Schedule it" is excluded, because it
 * would create an appointment for a newsletter.
 */
function nameIt(turn: Turn, sentence: string): Answer | null {
  const { it, called: about } = turn.world.use(openEnds).get(turn.threadId) ?? {}
  const [said = '', begin] =
    /^((?:add|create|make) an? \w+ (?:to|(?:out )?of|from|about)|(?!(?:schedule|book) )\w+(?: \w+)?) it\b/i.exec(
      sentence,
    ) ?? []
  const text = `${begin} “${it}”${sentence.slice(said.length)}`
  return it && begin ? trySkills(SKILLS, { ...turn, text, about }, text) : null
}

/**
 * "Next Friday" corrects the record that was just created. "Tuesday?" is a question and changes
 * nothing.
 */
function correctIt(turn: Turn, sentence: string): Answer | null {
  const { isMade } = turn.world.use(openEnds).get(turn.threadId) ?? {}
  const wish = isMade && !turn.text.includes('?') && correctionIn(sentence)
  return wish && wish !== sentence ? answerTo({ ...turn, text: wish }) : null
}

const filesAbove = ({ world, threadId }: Turn, sentence: string) =>
  (isQuestion(sentence) && world.use(openEnds).get(threadId)?.files) || []

/** An unfinished sentence that a button has inserted: "Create a video about". */
const UNFINISHED = /^[^.]+(?:(?<! file):| about| of| for)$|^remind me$/i
const NAMELESS =
  /^(?:add|create|make|new)(?: an?| another)?(?: new)? (?:appointment|client|contact|customer|event|meeting|supplier|task|vendor)$/i
const HELP = /^(?:help|what can you do(?: for .+)?|who are you|what is this)$/i

/** "Delete all reminders except this one" must not delete exactly that one. */
const ALL_BUT =
  /^(?:approve|archive|cancel|clear|close|complete|delete|finish|mark|pause|remove|resume|stop)\b[^:“"]*\b(?:except|apart from|(?:all|each|every\w*)\b[^:“"]*\bbut)\b/i
const NO_EXCEPTIONS =
  'I can’t make exceptions from here, so nothing has changed. Tell me what you mean, one at a time.'

/** After a "thanks", the user can still choose from the previous list. */
function trySmallTalk(turn: Turn, sentence: string): Answer | null {
  const answer = trySkills(smallTalk, turn, sentence)
  return answer && { next: turn.world.use(openEnds).get(turn.threadId) ?? {}, ...answer }
}

function trySkills(skills: readonly Skill[], turn: Turn, sentence: string): Answer | null {
  for (const skill of skills) {
    const heard = skill.pattern.exec(sentence)
    const answer =
      heard &&
      doOrConfirm(turn, sentence, outside(heard), (it) =>
        skill.answer(it, ...heard.slice(1).map(unquoted)),
      )
    if (answer) return answer
  }
  return null
}

/** The words that the pattern itself has matched. Those of its groups describe the record. */
const outside = ([all, ...caught]: RegExpExecArray) =>
  caught.reduce((left, group) => (group ? left.replace(group, ' ') : left), all)

/** Removes quotation marks. Groups that matched nothing stay undefined. */
const unquoted = (words: string) => words && words.replace(QUOTED, '$1')
const QUOTED = /^["“]([^"“”]+)["”]$/

/**
 * A detail that was sent too late for its request. If the request was a question, it is asked again
 * with the detail.
 */
const ADDITION =
  /^Continue my unfinished request\b[^]*?(?:\n\nOriginal request:\n([^]*?))?\n\nAdded detail:\n([^]*)$/

/** "Pause it?" asks whether to do it. A question after a colon is meant for somebody else. */
const WHETHER = /^(?:activate|archive|cancel|complete|delete|pause|remove|resume|stop)\b[^:]*\?$/i

/** Reduces "Could you open my tasks, please?" to "open my tasks". */
const withoutPoliteness = (text: string) =>
  text
    .replace(UNHEARD, '')
    .replace(ADDITION, (_all, request: string, detail: string) =>
      isQuestion(request) ? `${request.replace(/[?.!]*$/, '')} ${detail}` : detail,
    )
    .trim()
    .replace(QUOTED, '$1')
    .replace(/^(?:hey |ok |okay )?quorvin[,:!]? +/i, '')
    .replace(WHETHER, 'should I $&')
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

function withMissing(answer: Answer, { files, missingFiles }: Turn): Answer {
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
