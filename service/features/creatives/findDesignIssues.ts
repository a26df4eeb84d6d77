import { isPointCoveredBy, getCenter } from '../../../src/creatives/document/covers.ts'
import { getPages } from '../../../src/creatives/document/pages.ts'
import type {
  CreativeDocument,
  DesignElement,
  DesignPage,
  TextElement,
} from '../../../src/creatives/document/records.ts'
import { contrastRatio } from '../../../src/lib/colors.ts'

const MIN_CONTRAST = 3
const PLACEHOLDER = /\[[^\]]+\]/

const getTextElements = ({ elements }: DesignPage) =>
  elements.filter((element): element is TextElement => element.type === 'text')

/**
 * Returns the color behind an object on a page. Null if there is an image behind it, because images
 * have many colors.
 */
function findColorBehindObject(
  { elements, background }: DesignPage,
  object: DesignElement,
): string | null {
  const behind = elements
    .slice(0, elements.indexOf(object))
    .findLast((it) => isPointCoveredBy(it, getCenter(object)))
  if (!behind) return background
  return behind.type === 'image' ? null : behind.fill
}

/** Finds texts that have too little contrast with their background. */
const findLowContrastTexts = (page: DesignPage) =>
  getTextElements(page).filter((element) => {
    const behind = findColorBehindObject(page, element)
    return (contrastRatio(element.fill, behind ?? '') ?? MIN_CONTRAST) < MIN_CONTRAST
  })

/** Lists what the user should check before publishing a design. */
export function findDesignIssues(document: CreativeDocument): string[] {
  const pages = getPages(document)
  const texts = pages.flatMap(getTextElements)
  const placeholderTexts = texts.filter(({ text }) => PLACEHOLDER.test(text))
  const pale = pages.flatMap(findLowContrastTexts)
  const small = texts.filter(({ font_size = 24 }) => font_size < document.height / 60)
  const words = texts.map(({ text }) => text).join(' ')
  return [
    ...placeholderTexts.map(
      ({ text }) => `${PLACEHOLDER.exec(text)?.[0]} still needs to be filled in.`,
    ),
    ...pale.map(({ name }) => `“${name}” is hard to read against its background.`),
    ...small.map(({ name }) => `“${name}” is small for this page.`),
    ...(/\d{3}.?\d{4}|@|\.\w{2,}\b/.test(words)
      ? []
      : ['People can’t see how to reach you. Add your phone number.']),
  ].slice(0, 5)
}
