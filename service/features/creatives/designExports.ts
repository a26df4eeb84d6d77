/*
 * Turns one design into a downloadable file in the format that the caller names. Most of the work
 * is wrapping, encoding or packing the SVG that the passed draw function returns, while a few
 * formats use only the text or the data of the document. Image formats show the one page that is
 * passed in, whereas the PDF, the text document and the handoff archive cover all pages.
 */
import { strToU8, zipSync } from 'fflate'
import sharp, { type Sharp } from 'sharp'
import type { CreativeDocument, DesignPage } from '../../../src/creatives/document/records.ts'
import { makeFile } from '../../company/makeFile.ts'
import { createPdf, createPdfPageWithPhoto } from '../../company/pdf.ts'
import { escapeXml } from '../../company/xml.ts'
import { renderPrototypeHtml } from './screenFlow.ts'

interface ExportOptions {
  format: string
  document: CreativeDocument
  /** The page of the design that the user sees in the editor. */
  page: DesignPage
  /** Renders a page of the design as SVG. */
  draw: (page: DesignPage) => Promise<string>
}

/** Size of a pixel on paper, in points. */
const POINTS_PER_PIXEL = 72 / 96

/** Exports a design as a file. Returns null if the local service doesn't support the format. */
export async function renderExportFile({
  format,
  document,
  page,
  draw,
}: ExportOptions): Promise<File | null> {
  const title = document.title.replaceAll(/[/\\:]/g, '-')
  // The document is itself the first page, and its pages field holds only the ones after it.
  const pages = [document, ...(document.pages ?? [])]
  // The html format shows the current page even if the design has a screen flow. The other formats
  // that use this fall back to that page when there is no screen flow.
  const renderDesignHtml = async () =>
    document.prototype && format !== 'html'
      ? renderPrototypeHtml(document, draw)
      : `<!doctype html><title>${escapeXml(document.title)}</title>${await draw(page)}`
  const createZip = (files: Record<string, string>) => {
    const bytes = Object.entries(files).map(([name, text]) => [name, strToU8(text)])
    return new File([new Uint8Array(zipSync(Object.fromEntries(bytes)))], `${title}.zip`, {
      type: 'application/zip',
    })
  }
  const createImageFile = async (type: string, encodeImage: (drawn: Sharp) => Sharp) => {
    const bytes = await encodeImage(sharp(Buffer.from(await draw(page)))).toBuffer()
    // The file extension and the media type can differ: the format jpg gives a name ending in .jpg
    // with the type image/jpeg.
    return new File([new Uint8Array(bytes)], `${title}.${format}`, { type: `image/${type}` })
  }
  switch (format) {
    case 'svg':
      return makeFile(`${title}.svg`, await draw(page))
    case 'pdf': {
      // The pages are drawn in parallel, but Promise.all keeps their order. A page of 816 × 1056
      // pixels becomes 612 × 792 points, which is US Letter.
      const sheets = pages.map(async (each) =>
        createPdfPageWithPhoto(Buffer.from(await draw(each)), {
          width: each.width * POINTS_PER_PIXEL,
          height: each.height * POINTS_PER_PIXEL,
        }),
      )
      return createPdf(`${title}.pdf`, ...(await Promise.all(sheets)))
    }
    case 'png':
      return createImageFile('png', (drawn) => drawn.png())
    case 'jpg':
      // JPEG has no transparency, so see-through areas are laid on white first. They would turn
      // black otherwise.
      return createImageFile('jpeg', (drawn) =>
        drawn.flatten({ background: '#fff' }).jpeg({ quality: 90 }),
      )
    case 'webp':
      return createImageFile('webp', (drawn) => drawn.webp({ quality: 90 }))
    case 'docx':
      return makeFile(`${title}.docx`, pages.flatMap(getPageTexts).join('\n'))
    case 'html':
    case 'prototype':
      return makeFile(`${title}.html`, await renderDesignHtml())
    case 'handoff':
      return createZip({
        'index.html': await renderDesignHtml(),
        ...Object.fromEntries(
          await Promise.all(
            pages.map(async (each, at) => [`page ${at + 1}.svg`, await draw(each)]),
          ),
        ),
      })
    case 'fonts':
      return createZip({ 'read me.txt': 'Every device has these fonts.' })
    case 'qvdesign':
      // Holds the whole document as JSON, the form that parseDesignBackup in designs.ts reads
      // back.
      return new File([JSON.stringify(document)], `${title}.qvdesign`, { type: 'application/json' })
    default:
      return null
  }
}

const getPageTexts = ({ elements }: DesignPage) =>
  elements.flatMap((element) => (element.type === 'text' ? [element.text] : []))
