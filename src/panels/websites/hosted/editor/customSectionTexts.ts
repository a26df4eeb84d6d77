import { parseHtmlIntoTemplate } from './html.ts'

/** An editable text in a custom HTML section. */
export interface EditableTextField {
  /**
   * Index of the text's element among all elements that can contain text. Some of these aren't
   * editable, so the indexes can have gaps.
   */
  index: number
  /** What the text is, such as "Heading". */
  name: string
  isLong: boolean
}

export function findEditableTexts(html: string): EditableTextField[] {
  return findTextElements(parseHtmlIntoTemplate(html).content).flatMap((element, index) => {
    const text = element.textContent.trim()
    if (element.childElementCount > 0 || text === '' || element.closest(EXCLUDED_ELEMENTS))
      return []
    const tag = element.localName
    return {
      index,
      name: getTextName(tag),
      isLong: tag === 'p' || tag === 'li' || text.length > 120,
    }
  })
}

function getTextName(tag: string): string {
  if (/^h\d$/.test(tag)) return 'Heading'
  if (tag === 'a' || tag === 'button') return 'Link or button text'
  return 'Text'
}

/** Returns the current texts of a custom HTML section, by `EditableTextField.index`. */
export const getTextElementContents = (html: string): string[] =>
  findTextElements(parseHtmlIntoTemplate(html).content).map((element) => element.textContent)

export function replaceElementText(html: string, elementIndex: number, text: string): string {
  const { template, content } = parseHtmlIntoTemplate(html)
  const element = findTextElements(content)[elementIndex]
  if (element) element.textContent = text
  return template.innerHTML
}

const EXCLUDED_ELEMENTS = 'script, style, svg, nav'

const findTextElements = (content: DocumentFragment) => [
  ...content.querySelectorAll('h1, h2, h3, h4, h5, h6, p, li, a, button, span'),
]
