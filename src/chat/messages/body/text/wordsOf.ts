import { splitMessageCards } from './cards.ts'
import { preprocessMessageMarkdown, writtenMarkdown } from './preprocess.ts'

/** The text of an answer as Markdown, without cards, icons and hidden content. */
export const wordsOf = (answer: string): string => joinTexts(answer, writtenMarkdown)

/** The text of an answer as HTML for emails and documents. */
export async function markupOf(answer: string): Promise<string> {
  const { markdownToMarkup } = await import('../../../../kit/ui/markdown/writeMarkup.ts')
  return markdownToMarkup(joinTexts(answer, preprocessMessageMarkdown))
}

const joinTexts = (answer: string, clean: (text: string) => string) =>
  splitMessageCards(answer)
    .flatMap((part) => (part.kind === 'md' ? clean(part.text) : []))
    .join('\n\n')
    .trim()
