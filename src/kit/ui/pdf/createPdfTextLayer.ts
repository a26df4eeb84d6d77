import type { PDFPageProxy } from 'pdfjs-dist'

const SVG = 'http://www.w3.org/2000/svg'
/**
 * Font size of the invisible text on a PDF page, before it is scaled to its real size. Browsers
 * don't render text of 1 px.
 */
const UNIT = 10

type Matrix = readonly [number, number, number, number, number, number]

/**
 * Returns the text of a PDF page as an invisible layer on top of the page's image, so that users
 * can select it and screen readers can read it.
 */
export async function createPdfTextLayer(page: PDFPageProxy): Promise<SVGSVGElement> {
  const { width, height, transform } = page.getViewport({ scale: 1 })
  const { items } = await page.getTextContent()
  const layer = document.createElementNS(SVG, 'svg')
  layer.setAttribute('viewBox', `0 0 ${width} ${height}`)
  for (const item of items) {
    if (!('str' in item) || item.str.trim() === '') continue
    const [a, b, c, d, e, f] = multiplyMatrices(
      transform as unknown as Matrix,
      item.transform as never,
    )
    const text = document.createElementNS(SVG, 'text')
    const matrix = [a, b, -c, -d].map((part) => part / UNIT)
    text.setAttribute('transform', `matrix(${[...matrix, e, f].join(' ')})`)
    text.setAttribute('font-size', String(UNIT))
    text.setAttribute('lengthAdjust', 'spacingAndGlyphs')
    text.setAttribute('textLength', String((item.width / Math.hypot(a, b)) * UNIT))
    text.textContent = item.str
    layer.append(text)
  }
  return layer
}

const multiplyMatrices = ([a, b, c, d, e, f]: Matrix, [g, h, i, j, k, l]: Matrix): Matrix => [
  a * g + c * h,
  b * g + d * h,
  a * i + c * j,
  b * i + d * j,
  a * k + c * l + e,
  b * k + d * l + f,
]
