import type { Answer, Turn } from '../../assistant/answer.ts'
import { changed } from '../../assistant/events.ts'
import { topicsIn } from '../../assistant/lookUp.ts'
import { askFirst } from '../../assistant/next.ts'
import { titleIn } from '../../assistant/request.ts'
import type { Skill } from '../../assistant/skills.ts'
import { textOf } from '../../assistant/tell.ts'
import { TOPICS, type Entry } from '../../assistant/topics.ts'
import { capitalized, says } from '../../assistant/words.ts'
import { makeFile } from '../../company/makeFile.ts'
import { writeCsv } from '../../world/csv.ts'
import conversations from '../chat/conversations.ts'
import files from './files.ts'

const ENDINGS: readonly [hears: RegExp, ending: string][] = [
  [/\bpdf\b/i, 'pdf'],
  [/\bword\b/i, 'docx'],
  [/\b(?:spreadsheet|excel|sheet)\b/i, 'xlsx'],
  [/\b(?:powerpoint|presentation|slides)\b/i, 'pptx'],
]

const MOST_RECORDS = 20

const skills: Skill[] = [
  {
    example: 'Create a PDF about our warranty',
    // What belongs to a plan is made of the plan.
    hears:
      /^((?:create|generate|make|prepare|put|save|write)\b(?!.*\bplan\b).*\b(?:pdf|word (?:document|file)|spreadsheet|excel|powerpoint|presentation|slides)\b.*)$/i,
    answer(turn, wish = '') {
      const ending = ENDINGS.find(([hears]) => hears.test(wish))?.[1] ?? 'pdf'
      if (/\b(?:this answer|these numbers|the (?:answer|checklist|list|table))\b/i.test(wish)) {
        const last = turn.world
          .use(conversations)
          .messages(turn.threadId)
          .findLast(({ role }) => role === 'assistant')?.message
        return last
          ? store(turn, 'Answer', ending, ending === 'xlsx' ? rowsIn(last) : last)
          : ask(ending)
      }
      const subject = titleIn(
        wish.replace(/,? (?:and save it|with \d+ slides|for customers in)\b.*/i, ''),
      )
      return subject ? write(turn, subject, ending) : ask(ending)
    },
  },
]
export default skills

const ask = (ending: string): Answer =>
  askFirst(['what should it be about'], (later, words) => write(later, words, ending))

/** Made of all records that are about the subject. What nobody has written down yet stands in brackets. */
function write(turn: Turn, subject: string, ending: string): Answer {
  const about = subject.replace(/^(?:the |our |my |an? )+/i, '')
  const title = capitalized(about)
  const entries = recordsAbout(turn, about)
  const text =
    ending === 'xlsx'
      ? writeCsv([['Name', 'State', 'Day', 'Known about it'], ...entries.map(cellsOf)])
      : [`# ${title}`, ...(entries.length > 0 ? entries.map(chapterOf) : OUTLINE)].join('\n\n')
  return store(turn, title, ending, text)
}

const OUTLINE = [
  '# What it is about\n[The most important sentence]',
  '# What to look at\n- [First point]\n- [Second point]\n- [Third point]',
  '# What comes next\n[Who does what, and until when]',
]

function recordsAbout({ world }: Turn, subject: string): Entry[] {
  const [topic] = topicsIn(subject)
  const readable = TOPICS.filter(({ missing }) => !missing?.(world))
  const found = readable.flatMap((it) =>
    it
      .entries(world)
      .filter((entry) => says(textOf(entry), subject))
      .slice(0, 4),
  )
  return (found.length > 0 || !topic ? found : [...topic.entries(world)]).slice(0, MOST_RECORDS)
}

const factsOf = ({ facts = {} }: Entry) =>
  Object.entries(facts).flatMap(([name, value]) => (value ? [`${name}: ${value}`] : []))

const cellsOf = (entry: Entry) => [
  entry.title,
  entry.is?.find(Boolean) || '',
  entry.on?.slice(0, 10) ?? '',
  factsOf(entry).join(', '),
]

const chapterOf = (entry: Entry) =>
  [`# ${entry.title}`, entry.needs, ...factsOf(entry).map((fact) => `- ${fact}`), entry.text]
    .filter(Boolean)
    .join('\n')

/** The rows of a table in an answer, or its lines. */
const rowsIn = (answer: string) =>
  writeCsv(
    answer
      .split('\n')
      .filter((line) => /[\p{L}\d]/u.test(line))
      .map((line) =>
        line
          .replaceAll(/^[|\s>*#-]+|[|\s]+$/g, '')
          .split('|')
          .map((cell) => cell.trim()),
      ),
  )

function store({ world }: Turn, title: string, ending: string, text: string): Answer {
  const content = makeFile(
    `${title.toLowerCase().replaceAll(/[^\p{L}\d]+/gu, '-')}.${ending}`,
    text,
  )
  const { id } = world.use(files).add({ content, title })
  return {
    steps: ['Reading your records…', 'Writing the file…'],
    text: `Here it is: [${content.name}](/api/files/${id}/download). It also lies in Files, under Outputs.`,
    events: [changed('files', id)],
  }
}
