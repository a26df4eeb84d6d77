/** These don't show, with all that they say. */
const UNSEEN =
  'audio, button, canvas, form, iframe, noscript, object, script, select, style, template, textarea, video'

/** What a notice says: a line for each block, with the cells of a row side by side. */
export function noticeWords(html: string): string {
  const marked = html
    .replaceAll(/\s+/g, ' ')
    .replaceAll(/<\/t[dh]\b[^>]*>/gi, '$&\t')
    .replaceAll(/<(?:br|\/(?:p|div|h\d|li|tr|pre|blockquote))\b[^>]*>/gi, '$&\n')
  const { body } = new DOMParser().parseFromString(marked, 'text/html')
  for (const element of body.querySelectorAll(UNSEEN)) element.remove()
  return body.textContent
    .replaceAll(/\s*\n\s*/g, '\n')
    .replaceAll(/ *\t */g, '\t')
    .trim()
}
