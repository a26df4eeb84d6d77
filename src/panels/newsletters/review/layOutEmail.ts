import type { EmailImage } from './review.ts'

export interface EmailLayout {
  height: number
  pictures: { image: EmailImage; place: ReturnType<typeof placeOf> }[]
}

/**
 * Makes an email's frame as large as what it holds, so that nothing scrolls within, and tells where the
 * pictures of its own stand: logos and the like aren't among them.
 */
export function layOutEmail(
  frame: HTMLElement,
  page: Document,
  images: readonly EmailImage[],
): EmailLayout {
  const root = page.documentElement
  root.style.overflow = 'hidden'
  // A page is never smaller than its frame.
  Object.assign(frame.style, { minWidth: '', height: '0' })
  if (root.scrollWidth > root.clientWidth) frame.style.minWidth = `${root.scrollWidth}px`
  const height = root.scrollHeight
  frame.style.height = `${height}px`
  // The same picture may stand in two places: the first is then the first.
  const waiting = [...images]
  const pictures = [...page.images].flatMap((picture) => {
    const index = waiting.findIndex(({ url }) => url === picture.getAttribute('src'))
    const place = placeOf(picture)
    return waiting.splice(index, index < 0 ? 0 : 1).map((image) => ({ image, place }))
  })
  return { height, pictures }
}

function placeOf(picture: Element) {
  const { left, top, width, height } = picture.getBoundingClientRect()
  return { left, top, width, height }
}
