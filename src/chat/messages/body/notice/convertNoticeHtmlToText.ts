/**
 * HTML elements that are removed, together with their content, when a notification is converted to
 * plain text.
 */
const REMOVED_ELEMENTS =
  'audio, button, canvas, form, iframe, noscript, object, script, select, style, template, textarea, video'

/**
 * Converts a notification to plain text: a line for each block, and tabs between the cells of a
 * row.
 */
export function convertNoticeHtmlToText(html: string): string {
  const marked = html
    .replaceAll(/\s+/g, ' ')
    .replaceAll(/<\/t[dh]\b[^>]*>/gi, '$&\t')
    .replaceAll(/<(?:br|\/(?:p|div|h\d|li|tr|pre|blockquote))\b[^>]*>/gi, '$&\n')
  const { body } = new DOMParser().parseFromString(marked, 'text/html')
  for (const element of body.querySelectorAll(REMOVED_ELEMENTS)) element.remove()
  return body.textContent
    .replaceAll(/\s*\n\s*/g, '\n')
    .replaceAll(/ *\t */g, '\t')
    .trim()
}
