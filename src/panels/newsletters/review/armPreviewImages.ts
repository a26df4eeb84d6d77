import type { EmailImage } from './review.ts'

/**
 * Lets the user choose an email's own pictures in it, by pointer and by keyboard; logos and the like stay
 * as they are. The result puts the page back.
 */
export function armPreviewImages(
  page: Document,
  images: readonly EmailImage[],
  onSelect: (image: EmailImage) => void,
): () => void {
  const leaving = new AbortController()
  const { signal } = leaving
  // The same picture may stand in two places: the first is then the first.
  const waiting = [...images]
  const armed = [...page.querySelectorAll('img')].flatMap((picture) => {
    const index = waiting.findIndex(({ url }) => url === picture.getAttribute('src'))
    return waiting.splice(index, index < 0 ? 0 : 1).map((image) => ({ picture, image }))
  })
  for (const { picture, image } of armed) {
    picture.tabIndex = 0
    picture.role = 'button'
    picture.ariaLabel = `Select image: ${image.alt}`
    picture.style.cursor = 'pointer'
    picture.addEventListener('click', () => onSelect(image), { signal })
    picture.addEventListener(
      'keydown',
      (event) => {
        if (event.key !== 'Enter' && event.key !== ' ') return
        event.preventDefault()
        onSelect(image)
      },
      { signal },
    )
  }
  return () => {
    leaving.abort()
    for (const { picture } of armed) {
      for (const name of ['tabindex', 'role', 'aria-label']) picture.removeAttribute(name)
      picture.style.cursor = ''
    }
  }
}
