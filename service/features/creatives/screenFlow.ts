/*
 * Builds one self-contained HTML page from a design, with a section for each screen and the
 * sections other than the start screen hidden. The caller's `drawPage` supplies the SVG of a page,
 * which is embedded as a data URL and overlaid with buttons for linked elements and transparent
 * paragraphs for other text. Buttons pass a position in `screens` to the page's `go` function,
 * which counts sections, so both must keep the same order.
 */
import type { CreativeDocument, DesignPage } from '../../../src/creatives/document/records.ts'
import { escapeXml } from '../../company/xml.ts'

/**
 * Renders a clickable prototype: an HTML page that shows the screens of a design one at a time,
 * with links between them. A design without links is a single screen. Transparent text above each
 * picture makes it accessible to screen readers.
 */
export async function renderPrototypeHtml(
  document: CreativeDocument,
  drawPage: (page: DesignPage) => Promise<string>,
): Promise<string> {
  const { start, screens, links } = document.prototype ?? SINGLE_SCREEN
  // Index 0 is the document itself, as the first page.
  const pages = [document, ...(document.pages ?? [])]
  const sections = screens.map(async ({ id, desktop }) => {
    const page = pages[desktop] ?? document
    const parts = page.elements.map((element) => {
      const link = links.find(
        (each) => each.screen === id && each.page === desktop && each.object_id === element.id,
      )
      // Gives -1 both without a link and for a link whose target screen doesn't exist, so both
      // become plain text.
      const to = screens.findIndex((screen) => screen.id === link?.target)
      const text = element.type === 'text' ? element.text : ''
      if (!link || to < 0) return text && `<p>${escapeXml(text)}</p>`
      const { x, y, width, height } = element
      // Percentages keep a button in place when the picture shrinks: x = 270 on a page 1080 wide
      // gives 25%.
      const toPercentOfPageWidth = (length: number) => `${(100 * length) / page.width}%`
      const toPercentOfPageHeight = (length: number) => `${(100 * length) / page.height}%`
      const place = `left:${toPercentOfPageWidth(x)};top:${toPercentOfPageHeight(y)};width:${toPercentOfPageWidth(width)};height:${toPercentOfPageHeight(height)}`
      return `<button style="${place}" onclick="go(${to})">${escapeXml(text || link.label)}</button>`
    })
    const drawn = Buffer.from(await drawPage(page)).toString('base64')
    return `<section${id === start ? '' : ' hidden'} style="max-width:${page.width}px"><img alt="" src="data:image/svg+xml;base64,${drawn}">${parts.join('')}</section>`
  })
  // `Promise.all` keeps the order of `screens`, even if a later drawing finishes first.
  return `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>${escapeXml(document.title)}</title><style>${STYLE}</style>${(await Promise.all(sections)).join('')}<script>function go(to){document.querySelectorAll('section').forEach((each,place)=>{each.hidden=place!==to})}</script></html>`
}

const SINGLE_SCREEN = { start: '', screens: [{ id: '', desktop: 0 }], links: [] }

const STYLE =
  'body{margin:0}section{position:relative;margin:auto}img{display:block;width:100%}button,p{position:absolute;margin:0;color:transparent;overflow:hidden}button{background:none;border:0;cursor:pointer}p{top:0;width:1px;height:1px}'
