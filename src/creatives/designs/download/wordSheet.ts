/**
 * HTML of the page that a Word file is rendered into. The page can show the pictures and fonts of
 * the file, but can't load anything from the network.
 */
export const WORD_SHEET = `<!doctype html>
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src blob: data:; font-src blob: data:; style-src 'unsafe-inline'">
<body></body>`

const PRINT_STYLE = `@media print {
  body { margin: 0 }
  .docx-wrapper { padding: 0 !important; background: #fff !important }
  .docx-wrapper > section.docx { margin: 0 !important; box-shadow: none !important; zoom: 1 !important }
  .docx-wrapper > section.docx:not(:last-of-type) { break-after: page }
}`

/** Renders a Word file into the document `page`. The library for this is loaded on first use. */
export async function renderWordFile(file: Blob, page: Document): Promise<void> {
  const { renderAsync } = await import('docx-preview')
  await renderAsync(file, page.body, page.head, {
    className: 'docx',
    inWrapper: true,
    ignoreLastRenderedPageBreak: false,
    useBase64URL: true,
    renderAltChunks: false,
  })
  for (const link of page.querySelectorAll('a[href]')) {
    link.removeAttribute('href')
    link.removeAttribute('target')
  }
  const style = page.createElement('style')
  style.textContent = PRINT_STYLE
  page.head.append(style)
  await page.fonts.ready
}

const MARGINS = 24

/** Scales the pages of a rendered Word file to the available width. */
export function zoomWordPagesToWidth(page: Document, availableWidth: number): void {
  for (const sheet of page.querySelectorAll<HTMLElement>('.docx-wrapper > section.docx')) {
    sheet.style.zoom = '1'
    sheet.style.zoom = String(getFittingZoom(availableWidth, sheet.offsetWidth))
  }
}

const getFittingZoom = (availableWidth: number, pageWidth: number): number =>
  Math.min(1, Math.max(0.2, (availableWidth - MARGINS) / pageWidth))
