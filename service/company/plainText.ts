/** Removes Markdown syntax from a text of the assistant, for places that don't render it. */
export const markdownToText = (markdown: string): string =>
  MARKDOWN_REPLACEMENTS.reduce((text, [sign, words]) => text.replace(sign, words), markdown)

/** Extracts the text of an HTML page, with a blank line between paragraphs. */
export const htmlToText = (html: string): string =>
  html
    .replaceAll(/<style[^]*?<\/style>/g, '')
    .replaceAll(/<\/(?:p|h\d|li|div)>/g, '\n\n')
    .replaceAll(/<[^>]+>/g, '')
    .replaceAll(/\s*\n\s*/g, '\n\n')
    .trim()

const MARKDOWN_REPLACEMENTS: [sign: RegExp, words: string][] = [
  [/<!--[^]*?-->\n?/g, ''],
  // Removes horizontal rules, the separator lines of tables, and code fences.
  [/^(?:[ \t:|-]*---[ \t:|-]*|```.*)(?:\n|$)/gm, ''],
  [/^[ \t]*\|[ \t]*|[ \t]*\|[ \t]*$/gm, ''],
  [/^(?:#{1,6}|>)[ \t]+/gm, ''],
  [/<br ?\/?>/g, ', '],
  [/!?\[([^\]\n]*)\]\([^)\n]*\)/g, '$1'],
  [/(?<![\w*])(\*{1,3}|_{1,3}|`)(?=\S)(.+?)(?<=\S)\1(?![\w*])/g, '$2'],
]
