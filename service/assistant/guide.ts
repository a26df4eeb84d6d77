import {
  HELP_GUIDE_CATALOG,
  type HelpGuideSubsection,
  type HelpGuideTopic,
} from '../../src/panels/help/guide/catalog.ts'
import type { Answer, Turn } from './answer.ts'
import { openPanel } from './events.ts'
import { says, wordsOf } from './words.ts'

const TOPICS = HELP_GUIDE_CATALOG.flatMap(({ topics }) => topics)

/** What the help guide says: about the tool that is named, or about a request that it suggests. */
export function explain(turn: Turn, sentence: string): Answer | null {
  const asksHow = /^(?:how (?:do|does|can|to)|explain|what does)\b/i.test(sentence)
  const topic =
    TOPICS.find(({ subsections }) => subsections.some((it) => suggests(it, sentence))) ??
    (asksHow ? closest(sentence) : undefined)
  if (!topic) return null
  const { title, intro, subsections } = topic
  const [way] = subsections.filter(({ steps, description }) => steps ?? description)
  const steps = way?.steps?.map((step, index) => `${index + 1}. ${step}`).join('\n')
  return {
    steps: ['Looking into the help guide…'],
    text: [`**${title}**`, intro, steps ?? way?.description].filter(Boolean).join('\n\n'),
    events: [openPanel(turn, 'help')],
  }
}

/** Words in brackets may be anything. */
const suggests = ({ commands = [] }: HelpGuideSubsection, sentence: string) =>
  commands.some(({ cmd }) => {
    const [begin = '', ...others] = cmd
      .toLowerCase()
      .replace(/[?.!]$/, '')
      .split(/\[[^\]]+\]/)
    const said = sentence.toLowerCase()
    return others.length === 0
      ? said === begin
      : begin.length > 8 && said.startsWith(begin) && others.every((part) => said.includes(part))
  })

function closest(sentence: string): HelpGuideTopic | undefined {
  const words = wordsOf(sentence)
  return TOPICS.find(({ title }) => words.some((word) => says(title, word)))
}
