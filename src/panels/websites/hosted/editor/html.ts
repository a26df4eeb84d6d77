/** Adds a cover image at the top of the text. It replaces the previous one. */
export function replaceCoverImage(html: string, url: string, description: string): string {
  const { template, content } = parseHtmlIntoTemplate(html)
  content.querySelector('figure.article-cover')?.remove()
  const figure = content.ownerDocument.createElement('figure')
  figure.className = 'article-cover'
  const image = content.ownerDocument.createElement('img')
  image.setAttribute('src', url)
  image.alt = description
  figure.append(image)
  content.prepend(figure)
  return template.innerHTML
}

/** Returns the readable text of the HTML. */
export const htmlToText = (html: string): string => {
  const { content } = parseHtmlIntoTemplate(
    html.replace(/<(?:br|\/p|\/h\d|\/li|\/div)\b[^>]*>/gi, '$&\n'),
  )
  for (const element of content.querySelectorAll('script, style, template')) element.remove()
  return content.textContent.trim()
}

/**
 * Parses HTML without loading or running anything in it. The `template` element also keeps a leading
 * `style` element in its place.
 */
export function parseHtmlIntoTemplate(html: string) {
  const template = document.createElement('template')
  template.innerHTML = html
  return { template, content: template.content }
}
