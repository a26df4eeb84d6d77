import { toObjectList, toObjectOrEmpty, toTextOrEmpty, type Fields } from '../../../lib/read.ts'

/** Converts typed text to HTML. Each line becomes a paragraph. */
export const textToHtml = (input: string): string =>
  input
    .split('\n')
    .map((line) => `<p>${escapeSiteText(line)}</p>`)
    .join('')

export function htmlToText(html: string): string {
  const lines = html.replace(/<\/p>\s*<p[^>]*>/gi, '\n').replace(/<[^>]+>/g, '')
  return lines.replaceAll('&quot;', '"').replaceAll('&lt;', '<').replaceAll('&amp;', '&')
}

export const escapeSiteText = (value: string): string =>
  value.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;')

/**
 * Formats the items of a section for a text field, with one item per line: "Heading | description".
 * This reads the field names of all section types, because items keep theirs when the user changes
 * the type of their section.
 */
export const formatSectionItemsAsText = (settings: Fields): string =>
  toObjectList(settings['items'])
    .map((item) =>
      [
        toTextOrEmpty(item['title'] || item['q'] || item['name']),
        toTextOrEmpty(item['text'] || item['a'] || item['quote']),
      ].join(' | '),
    )
    .join('\n')

export function parseSectionItems(sectionType: string, input: string): Fields[] {
  const [headingField, descriptionField] = ITEM_FIELDS[sectionType] ?? ['title', 'text']
  return parsePipeSeparatedLines(input).map(([heading, description]) => ({
    [headingField]: heading,
    [descriptionField]: description,
  }))
}

/** The fields for the heading and description of an item, where they aren't `title` and `text`. */
const ITEM_FIELDS: Readonly<Record<string, readonly [string, string]>> = {
  faq: ['q', 'a'],
  testimonials: ['name', 'quote'],
}

export const formatOpeningHoursAsText = (settings: Fields): string =>
  Object.entries(toObjectOrEmpty(settings['hours']))
    .map(([day, hours]) => `${day} | ${toTextOrEmpty(hours)}`)
    .join('\n')

export const parseOpeningHours = (input: string): Fields =>
  Object.fromEntries(parsePipeSeparatedLines(input))

const parsePipeSeparatedLines = (input: string): [string, string][] =>
  input
    .split('\n')
    .filter((line) => line.trim())
    .map((line) => {
      const [first = '', ...rest] = line.split('|')
      return [first.trim(), rest.join('|').trim()]
    })
