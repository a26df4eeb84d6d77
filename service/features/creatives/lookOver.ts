/*
 * Checks the texts on all pages of a design and returns up to five messages for the user. Open
 * placeholders come first, then pale texts, small texts and missing contact details, so the later
 * ones are cut off if there are too many.
 */
import { covers, middleOf } from '../../../src/creatives/document/covers.ts'
import { pagesOf } from '../../../src/creatives/document/pages.ts'
import type {
  CreativeDocument,
  DesignElement,
  DesignPage,
  TextElement,
} from '../../../src/creatives/document/records.ts'
import { contrastRatio } from '../../../src/lib/colours.ts'

const READABLE = 3
const PLACEHOLDER = /\[[^\]]+\]/

const textsOf = ({ elements }: DesignPage) =>
  elements.filter((element): element is TextElement => element.type === 'text')

/** The color behind an object. Null if there is an image, because it has many colors. */
function colourBehind({ elements, background }: DesignPage, object: DesignElement): string | null {
  // Later elements lie on top of earlier ones, so the last match before the object is directly
  // behind its center.
  const behind = elements
    .slice(0, elements.indexOf(object))
    .findLast((it) => covers(it, middleOf(object)))
  if (!behind) return background
  return behind.type === 'image' ? null : behind.fill
}

/** Texts that have too little contrast with their background. */
const paleTexts = (page: DesignPage) =>
  textsOf(page).filter((element) => {
    const behind = colourBehind(page, element)
    // If no ratio can be calculated, the limit itself is used, which isn't below the limit, so the
    // text isn't reported.
    return (contrastRatio(element.fill, behind ?? '') ?? READABLE) < READABLE
  })

/** Parts of a design that should be checked before it is published. */
export function lookOver(document: CreativeDocument): string[] {
  const pages = pagesOf(document)
  const texts = pages.flatMap(textsOf)
  const open = texts.filter(({ text }) => PLACEHOLDER.test(text))
  const pale = pages.flatMap(paleTexts)
  // On a page with a height of 1200, sizes below 20 are reported. Texts without a size count as
  // 24.
  const small = texts.filter(({ font_size = 24 }) => font_size < document.height / 60)
  const words = texts.map(({ text }) => text).join(' ')
  return [
    ...open.map(({ text }) => `${PLACEHOLDER.exec(text)?.[0]} still needs to be filled in.`),
    ...pale.map(({ name }) => `“${name}” is hard to read against its background.`),
    ...small.map(({ name }) => `“${name}” is small for this page.`),
    ...(/\d{3}.?\d{4}|@|\.\w{2,}\b/.test(words)
      ? []
      : ['People can’t see how to reach you. Add your phone number.']),
  ].slice(0, 5)
}
