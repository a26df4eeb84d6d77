/*
 * Answers from the text of stored files in two stages: a short text that is ready at once, and a
 * `read` function that extracts the content and returns the full reply. For a question, `read`
 * formats the content as Markdown, searches it for the best sentence and shows both. Several files
 * are answered one by one and joined. The comparison skips the formatting and works on the
 * extracted lines.
 */
import type { Answer } from '../../assistant/answer.ts'
import { isQuestion } from '../../assistant/request.ts'
import { asksForMoneyAmount, findMostRelevantSentence, getKeywords } from '../../assistant/words.ts'
import { truncateWithEllipsis } from '../../../src/lib/text.ts'
import { htmlToText } from '../../company/plainText.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { parseCsvCells } from '../../world/csv.ts'
import { getFileReadingState, type StoredFile } from './files.ts'

const MAX_ROWS = 12
const MAX_LETTERS = 1200

/**
 * Answers a question from the content of one or more files. If there are several, the answer has a
 * part for each file.
 */
export function answerFromFiles(files: readonly StoredFile[], question: string): Answer | null {
  const [firstAnswer, ...otherAnswers] = files.map((file) => answerFromFile(file, question))
  const next = { files }
  if (!firstAnswer || otherAnswers.length === 0)
    return firstAnswer ? { ...firstAnswer, next } : null
  const answers = [firstAnswer, ...otherAnswers]
  return {
    next,
    steps: ['Reading your documents…'],
    text: answers.map(({ text }) => text).join('\n\n'),
    async read() {
      // A file that failed has no `read`, so its first answer, the error message, is kept. The
      // results stay in the order of the files.
      const read = await Promise.all(
        answers.map(async (answer) => (await answer.read?.()) ?? answer),
      )
      return { text: read.map(({ text }) => text).join('\n\n') }
    },
  }
}

/** Answers a question with a sentence from a file, and shows the beginning of its text. */
export function answerFromFile(file: StoredFile, question: string): Answer {
  const { content } = file
  const name = createMarkdownFileLink(file)
  const { failed, message } = getFileReadingState(file)
  if (failed) return { text: `${name}: ${message}` }
  return {
    steps: ['Reading your documents…'],
    text: `Here’s ${name}.`,
    async read() {
      const text = formatFileContentAsMarkdown(content.name, await extractFileText(content))
      if (!text) return { text: `I can only read text, and ${name} doesn’t have any.` }
      const words = getQuestionKeywordsNotInTitle(question, file)
      // If the keywords find nothing, a question about an amount gets a second search with words
      // that are typical of a total.
      const found =
        findMostRelevantSentence(text, words) ??
        (asksForMoneyAmount(question) && findMostRelevantSentence(text, 'how much total'))
      if (found) return { text: `${name} says: “${found}”\n\nThe full text:\n\n${text}` }
      const missed = isQuestion(question)
        ? 'I couldn’t find an answer to that'
        : 'I can only show you its text'
      // When no keywords are left, as for a request that just names the file, the text stands
      // alone without the sentence about a missing answer.
      return { text: `${name}:\n\n${text}${words && `\n\n${missed}.`}` }
    },
  }
}

/** Compares files, and lists the lines that only one of them has. */
export function answerWithFileComparison(files: readonly StoredFile[]): Answer {
  return {
    steps: ['Reading your documents…'],
    text: `I’m comparing ${files.map(createMarkdownFileLink).join(', ')}.`,
    async read() {
      const texts = await Promise.all(files.map(({ content }) => extractFileText(content)))
      // Blank lines are dropped and the rest are trimmed, so indentation doesn't count as a
      // difference. A repeated line counts once.
      const lines = texts.map(
        (text) => new Set(text.split('\n').flatMap((line) => line.trim() || [])),
      )
      const parts = files.map((file, index) => {
        // A line is listed if no other file has it: with three files, a line shared by two appears
        // in no list.
        const otherFileLines = lines.filter((_, other) => other !== index)
        const uniqueLines = [...(lines[index] ?? [])].filter(
          (line) => !otherFileLines.some((set) => set.has(line)),
        )
        const more =
          uniqueLines.length > MAX_ROWS ? `\n- and ${uniqueLines.length - MAX_ROWS} more lines` : ''
        const rows = uniqueLines
          .slice(0, MAX_ROWS)
          .map((line) => `- ${truncateWithEllipsis(line, 200)}`)
        return `Only in ${createMarkdownFileLink(file)}:${rows.length > 0 ? `\n\n${rows.join('\n')}${more}` : ' nothing.'}`
      })
      return { text: parts.join('\n\n') }
    },
  }
}

const createMarkdownFileLink = ({ id, title, content }: StoredFile) =>
  `[${title ?? content.name}](/api/files/${id}/download)`

/**
 * Returns the keywords of a question, without the file name and without words that ask for the
 * whole file.
 */
const getQuestionKeywordsNotInTitle = (question: string, { title, content }: StoredFile) =>
  getKeywords(question)
    .filter(
      (word) => !`${title} ${content.name} ${WHOLE_FILE_PATTERN}`.toLowerCase().includes(word),
    )
    .join(' ')
/**
 * Plain text, not a regular expression: a keyword is dropped if it occurs anywhere in it, even
 * inside a longer word, so “file” is covered by “files”.
 */
const WHOLE_FILE_PATTERN =
  'attached contain document explain files mean photo picture referencing summarize summary understand uploaded'

/**
 * The extension decides the form. Tables are limited by rows, code isn't shortened, and other text
 * is cut at `MAX_LETTERS`. Form feeds, which separate pages, become blank lines.
 */
function formatFileContentAsMarkdown(name: string, text: string): string {
  if (/\.(?:csv|xlsx?)$/i.test(name)) return formatMarkdownTable(parseCsvCells(text))
  if (/\.(?:css|js|json|php|py|sql|ts|xml)$/i.test(name)) return `\`\`\`\n${text}\n\`\`\``
  const words = /\.html$/i.test(name) ? htmlToText(text) : text.trim().replaceAll('\f', '\n\n')
  return truncateWithEllipsis(words, MAX_LETTERS)
}

function formatMarkdownTable([head = [], ...rows]: string[][]): string {
  // The first row of a table may be a title with a single cell, so use the width of the widest row.
  const width = Math.max(head.length, ...rows.map(({ length }) => length))
  // Pads short rows with empty cells, so a title above three columns gets two more.
  const formatMarkdownTableRow = (cells: string[]) =>
    `| ${Array.from({ length: width }, (_, at) => cells[at] ?? '').join(' | ')} |`
  // The head isn't counted: 20 rows below it show 12 and report 8 further ones.
  const more = rows.length > MAX_ROWS ? `\n\nFurther rows: ${rows.length - MAX_ROWS}.` : ''
  return (
    [
      formatMarkdownTableRow(head),
      formatMarkdownTableRow(Array(width).fill('---')),
      ...rows.slice(0, MAX_ROWS).map(formatMarkdownTableRow),
    ].join('\n') + more
  )
}
