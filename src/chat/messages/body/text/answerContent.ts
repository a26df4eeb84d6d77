import { splitMessageCards } from './cards.ts'
import { preprocessMessageMarkdown, removeInternalMarkupForCopy } from './preprocess.ts'

/** The text of an answer as Markdown, without cards, icons and hidden content. */
export const getAnswerTextForCopy = (answer: string): string =>
  getCleanedTextWithoutCards(answer, removeInternalMarkupForCopy)

/** The text of an answer as HTML for emails and documents. */
export async function getAnswerHtml(answer: string): Promise<string> {
  const { markdownToHtml: markdownToMarkup } =
    await import('../../../../kit/ui/markdown/markdownToHtml.ts')
  return markdownToMarkup(getCleanedTextWithoutCards(answer, preprocessMessageMarkdown))
}

const getCleanedTextWithoutCards = (answer: string, clean: (text: string) => string) =>
  splitMessageCards(answer)
    .flatMap((part) => (part.kind === 'md' ? clean(part.text) : []))
    .join('\n\n')
    .trim()
