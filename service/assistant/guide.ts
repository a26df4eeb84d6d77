import { titleCaseKey } from '../../src/lib/text.ts'
import { HELP_GUIDE_CATALOG, type HelpGuideTopic } from '../../src/panels/help/guide/catalog.ts'
import type { Answer, Turn } from './answer.ts'
import { createOpenPanelEvent } from './events.ts'
import { HINTS } from './intros.ts'
import { getKeywords } from './words.ts'

interface Chapter {
  title: string
  /** Examples of what users can ask. Users replace the words in brackets. */
  commands: readonly string[]
  text: string
}

function toHelpChapter({ title, intro, subsections }: HelpGuideTopic): Chapter {
  const instructions = subsections.find(({ steps, description }) => steps ?? description)
  const steps = instructions?.steps?.map((step, index) => `${index + 1}. ${step}`).join('\n')
  return {
    title,
    commands: subsections.flatMap(({ commands = [] }) => commands.map(({ cmd }) => cmd)),
    text: [intro, steps ?? instructions?.description].filter(Boolean).join('\n\n'),
  }
}

/**
 * All texts that can explain how the app works: the chapters of the help guide, and a short
 * explanation of each tool.
 */
const CHAPTERS: readonly Chapter[] = [
  ...HELP_GUIDE_CATALOG.flatMap(({ topics }) => topics.map(toHelpChapter)),
  ...HINTS.map(({ tool, what, how }) => ({
    title: titleCaseKey(tool.replaceAll('-', '_')),
    commands: [],
    text: `${what}\n\n${how}`,
  })),
]

/** Answers questions such as "How does the calendar work?" or "How do I add a contact?". */
export function answerHowToQuestion(turn: Turn, sentence: string): Answer | null {
  if (!/^(?:how (?:does|to|(?:do|can) (?:i|we))|what can i do in|which commands)\b/i.test(sentence))
    return null
  const stems = getKeywords(sentence).map((word) => word.replace(/s$/, ''))
  const countQuestionWordsInTitle = ({ title }: Chapter) =>
    stems.filter((stem) => title.toLowerCase().includes(stem)).length
  const highest = Math.max(1, ...CHAPTERS.map(countQuestionWordsInTitle))
  return explainHelpChapter(turn, (chapter) => countQuestionWordsInTitle(chapter) === highest)
}

/**
 * Handles requests that the help guide suggests, but that the local assistant can't perform.
 * Explains how to do the same manually.
 */
export const explainCommandFromHelpGuide = (turn: Turn, sentence: string): Answer | null =>
  explainHelpChapter(turn, ({ commands }) =>
    commands.some((command) => matchesCommandTemplate(sentence, command)),
  )

function explainHelpChapter(
  turn: Turn,
  isRequestedChapter: (chapter: Chapter) => boolean,
): Answer | null {
  const chapter = CHAPTERS.find(isRequestedChapter)
  if (!chapter) return null
  const { title, text, commands } = chapter
  const exampleCommands = commands.slice(0, 3).map((command) => `- ${command}`)
  return {
    steps: ['Looking in the help guide…'],
    text: `**${title}**\n\n${text}${exampleCommands.length > 0 ? `\n\nYou can say:\n\n${exampleCommands.join('\n')}` : ''}`,
    events: [createOpenPanelEvent(turn, 'help')],
  }
}

function matchesCommandTemplate(sentence: string, command: string): boolean {
  const phrase = sentence.toLowerCase()
  const [begin = '', ...others] = command
    .toLowerCase()
    .replace(/[?.!]$/, '')
    .split(/\[[^\]]+\]/)
  if (others.length === 0) return phrase === begin
  return (
    begin.length > 8 && phrase.startsWith(begin) && others.every((part) => phrase.includes(part))
  )
}
