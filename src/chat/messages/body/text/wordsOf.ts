import { splitMessageCards } from './cards.ts'
import { preprocessMessageMarkdown, writtenMarkdown } from './preprocess.ts'

/** What an answer says, in Markdown: without its cards and icons, and all that the page hides. */
export const wordsOf = (answer: string): string => joinTexts(answer, writtenMarkdown)

/** The same as markup for mails and documents. */
export async function markupOf(answer: string): Promise<string> {
  const { markdownToMarkup } = await import('../../../../kit/ui/markdown/writeMarkup.ts')
  return markdownToMarkup(joinTexts(answer, preprocessMessageMarkdown))
}

const joinTexts = (answer: string, clean: (text: string) => string) =>
  splitMessageCards(answer)
    .flatMap((part) => (part.kind === 'md' ? clean(part.text) : []))
    .join('\n\n')
    .trim()
