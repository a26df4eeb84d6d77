import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { WordBox } from './boxes.ts'
import type { Paper, Sheet } from './paper.ts'
import { openPdf } from './extractFileText.ts'

/** Resolution of the rendered pages, in pixels per point. */
const PIXELS_PER_POINT = 2
/**
 * Maximum number of pages of a PDF. Longer ones aren't rendered, because it would take too long.
 */
const MAX_PAGES = 60
const LIBRARY = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))
/**
 * Folder with fonts for PDFs that don't embed theirs. The path must end with a slash, on Windows
 * too.
 */
const FONTS = `${join(LIBRARY, 'standard_fonts')}/`

interface Canvases {
  create: (
    width: number,
    height: number,
  ) => {
    canvas: { toBuffer: (type: 'image/jpeg', quality: number) => Buffer }
    context: CanvasRenderingContext2D
  }
}

/** Renders the pages of a PDF, including images and tables. Returns null if that isn't possible. */
export async function renderPdfPages(file: Blob): Promise<Paper | null> {
  const data = new Uint8Array(await file.arrayBuffer())
  const pdf = await openPdf(data, FONTS).catch(() => null)
  if (!pdf || pdf.numPages > MAX_PAGES) return null
  const pages: string[] = []
  const sheets: Sheet[] = []
  const words: WordBox[] = []
  let start = 0
  try {
    for (let number = 1; number <= pdf.numPages; number++) {
      const page = await pdf.getPage(number)
      const { width, height } = page.getViewport({ scale: 1 })
      const viewport = page.getViewport({ scale: PIXELS_PER_POINT })
      const dots = { width: Math.ceil(viewport.width), height: Math.ceil(viewport.height) }
      const { canvas, context } = (pdf.canvasFactory as Canvases).create(dots.width, dots.height)
      await page.render({ canvas: null, canvasContext: context, viewport }).promise
      sheets.push({
        ...{ width, height },
        drawn: `q ${width} 0 0 ${height} 0 0 cm /Photo Do Q`,
        photo: { jpeg: canvas.toBuffer('image/jpeg', 85), ...dots },
      })
      let text = ''
      for (const item of (await page.getTextContent()).items) {
        if (!('str' in item)) continue
        const [left = 0, baseline = 0] = viewport.convertToViewportPoint(
          ...(item.transform.slice(4) as [number, number]),
        )
        const letter = item.width / Math.max(1, item.str.length)
        for (const { 0: word, index } of item.str.matchAll(/\S+/g))
          words.push({
            page: number,
            char_start: start + text.length + index,
            char_end: start + text.length + index + word.length,
            x: left / PIXELS_PER_POINT + index * letter,
            y: baseline / PIXELS_PER_POINT - item.height,
            w: word.length * letter,
            h: item.height * 1.2,
          })
        text += item.str + (item.hasEOL ? '\n' : '')
      }
      pages.push(text)
      start += text.length + 1
    }
  } catch {
    return null
  } finally {
    await pdf.loadingTask.destroy()
  }
  const sizes = sheets.map(({ width, height }, at) => ({ page: at + 1, width, height }))
  return {
    text: pages.join('\f'),
    pages: pages.map((text) => text.split('\n')),
    printed: { sheets, boxes: { pages: sizes, words } },
  }
}
