import type { EmailImage } from './review.ts'

export interface EmailLayout {
  height: number
  pictures: { image: EmailImage; position: ReturnType<typeof getPositionAndSize> }[]
}

/**
 * Resizes the frame to fit the email, so that it doesn't scroll. Returns the positions of `images`,
 * which the user can change. Other images, such as logos, are left out.
 */
export function fitEmailInFrame(
  frame: HTMLElement,
  emailDocument: Document,
  images: readonly EmailImage[],
): EmailLayout {
  const root = emailDocument.documentElement
  root.style.overflow = 'hidden'
  // A page is never smaller than its frame, so reset the frame before measuring.
  Object.assign(frame.style, { minWidth: '', height: '0' })
  if (root.scrollWidth > root.clientWidth) frame.style.minWidth = `${root.scrollWidth}px`
  const height = root.scrollHeight
  frame.style.height = `${height}px`
  // If the email contains the same image twice, match the entries in `images` in the order in which
  // they appear on the page.
  const remainingImages = [...images]
  const pictures = [...emailDocument.images].flatMap((picture) => {
    const index = remainingImages.findIndex(({ url }) => url === picture.getAttribute('src'))
    const position = getPositionAndSize(picture)
    return remainingImages.splice(index, index < 0 ? 0 : 1).map((image) => ({ image, position }))
  })
  return { height, pictures }
}

function getPositionAndSize(picture: Element) {
  const { left, top, width, height } = picture.getBoundingClientRect()
  return { left, top, width, height }
}
