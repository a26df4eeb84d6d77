import { titleCaseKey } from '../../src/lib/text.ts'
import { HELP_GUIDE_CATALOG, type HelpGuideTopic } from '../../src/panels/help/guide/catalog.ts'
import type { Answer, Turn } from './answer.ts'
import { openPanel } from './events.ts'
import { HINTS } from './intros.ts'
import { wordsOf } from './words.ts'

interface Chapter {
  title: string
  /** Examples of what users can ask. They replace the words in brackets. */
  commands: readonly string[]
  text: string
}

function chapterOf({ title, intro, subsections }: HelpGuideTopic): Chapter {
  const way = subsections.find(({ steps, description }) => steps ?? description)
  const steps = way?.steps?.map((step, index) => `${index + 1}. ${step}`).join('\n')
  return {
    title,
    commands: subsections.flatMap(({ commands = [] }) => commands.map(({ cmd }) => cmd)),
    text: [intro, steps ?? way?.description].filter(Boolean).join('\n\n'),
  }
}

/** The help guide, and the tools' answers to "How does this work?". */
const CHAPTERS: readonly Chapter[] = [
  ...HELP_GUIDE_CATALOG.flatMap(({ topics }) => topics.map(chapterOf)),
  ...HINTS.map(({ tool, what, how }) => ({
    title: titleCaseKey(tool.replaceAll('-', '_')),
    commands: [],
    text: `${what}\n\n${how}`,
  })),
]

/** Answers questions such as "How does the calendar work?" or "How do I add a contact?". */
export function howTo(turn: Turn, sentence: string): Answer | null {
  if (!/^(?:how (?:does|to|(?:do|can) (?:i|we))|what can i do in|which commands)\b/i.test(sentence))
    return null
  const stems = wordsOf(sentence).map((word) => word.replace(/s$/, ''))
  const sharedBy = ({ title }: Chapter) =>
    stems.filter((stem) => title.toLowerCase().includes(stem)).length
  const most = Math.max(1, ...CHAPTERS.map(sharedBy))
  return tellChapter(turn, (chapter) => sharedBy(chapter) === most)
}

/**
 * For requests that the guide suggests, but that the assistant can't perform. Explains how to do it
 * manually.
 */
export const explain = (turn: Turn, sentence: string): Answer | null =>
  tellChapter(turn, ({ commands }) => commands.some((command) => isLike(sentence, command)))

function tellChapter(turn: Turn, isMeant: (chapter: Chapter) => boolean): Answer | null {
  const chapter = CHAPTERS.find(isMeant)
  if (!chapter) return null
  const { title, text, commands } = chapter
  const sayings = commands.slice(0, 3).map((command) => `- ${command}`)
  return {
    steps: ['Looking in the help guide…'],
    text: `**${title}**\n\n${text}${sayings.length > 0 ? `\n\nYou can say:\n\n${sayings.join('\n')}` : ''}`,
    events: [openPanel(turn, 'help')],
  }
}

function isLike(sentence: string, command: string): boolean {
  const said = sentence.toLowerCase()
  const [begin = '', ...others] = command
    .toLowerCase()
    .replace(/[?.!]$/, '')
    .split(/\[[^\]]+\]/)
  if (others.length === 0) return said === begin
  return begin.length > 8 && said.startsWith(begin) && others.every((part) => said.includes(part))
}
