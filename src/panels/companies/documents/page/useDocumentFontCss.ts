import { useLoad, type Loaded } from '../../../../kit/data/index.ts'
import { object, text } from '../../../../lib/read.ts'
import { path } from '../../../../lib/urls.ts'
import { requestDocuments } from '../documents.ts'
import type { Design } from './readDesign.ts'

/**
 * The requests for fonts, by font. They are shared, so that the editor and the document's page
 * don't load the same font twice.
 */
const fontRequests = new Map<string, Promise<string>>()

/**
 * Loads CSS that declares the fonts of a document. The previous fonts are kept until the new ones
 * have loaded.
 */
export function useDocumentFontCss(companyId: number, { typography = {} }: Design): Loaded<string> {
  const fonts = Object.values(typography).flatMap((style) =>
    style?.family
      ? [{ family: style.family, bold: style.bold === true, italic: style.italic === true }]
      : [],
  )
  return useLoad(
    ['document fonts', companyId, fonts],
    async () =>
      (await Promise.all(fonts.map((font) => loadDocumentFontCss(companyId, font)))).join('\n'),
    { keepPreviousData: true },
  )
}

interface Font {
  family: string
  bold: boolean
  italic: boolean
}

function loadDocumentFontCss(companyId: number, font: Font): Promise<string> {
  const key = JSON.stringify([companyId, font])
  const existingRequest = fontRequests.get(key)
  if (existingRequest) return existingRequest
  const loading = requestDocuments(path`/api/companies/${companyId}/document-font-preview`, {
    query: { family: font.family, bold: font.bold ? 1 : 0, italic: font.italic ? 1 : 0 },
    errorMessageSources: ['message'],
    fallbackMessage: 'Could not load the selected font.',
    read: object({ css: text }),
  }).then(({ css }) => css)
  fontRequests.set(key, loading)
  loading.catch(() => fontRequests.delete(key))
  return loading
}
