import { strToU8, zipSync } from 'fflate'
import sharp, { type Sharp } from 'sharp'
import type { CreativeDocument, DesignPage } from '../../../src/creatives/document/records.ts'
import { makeFile } from '../../company/makeFile.ts'
import { createPdf, createPhotoSheet } from '../../company/pdf.ts'
import { toXml } from '../../company/xml.ts'
import { renderScreenPage } from './screenFlow.ts'

interface Order {
  format: string
  document: CreativeDocument
  /** The page that is displayed. */
  page: DesignPage
  /** Renders a page as SVG. */
  draw: (page: DesignPage) => Promise<string>
}

/** Points on paper for each pixel of a design. */
const POINT = 72 / 96

/** The design as a file. Null if the service can't create this format. */
export async function makeExport({ format, document, page, draw }: Order): Promise<File | null> {
  const title = document.title.replaceAll(/[/\\:]/g, '-')
  const pages = [document, ...(document.pages ?? [])]
  const html = async () =>
    document.prototype && format !== 'html'
      ? renderScreenPage(document, draw)
      : `<!doctype html><title>${toXml(document.title)}</title>${await draw(page)}`
  const zip = (files: Record<string, string>) => {
    const bytes = Object.entries(files).map(([name, text]) => [name, strToU8(text)])
    return new File([new Uint8Array(zipSync(Object.fromEntries(bytes)))], `${title}.zip`, {
      type: 'application/zip',
    })
  }
  const picture = async (type: string, write: (drawn: Sharp) => Sharp) => {
    const bytes = await write(sharp(Buffer.from(await draw(page)))).toBuffer()
    return new File([new Uint8Array(bytes)], `${title}.${format}`, { type: `image/${type}` })
  }
  switch (format) {
    case 'svg':
      return makeFile(`${title}.svg`, await draw(page))
    case 'pdf': {
      const sheets = pages.map(async (each) =>
        createPhotoSheet(Buffer.from(await draw(each)), {
          width: each.width * POINT,
          height: each.height * POINT,
        }),
      )
      return createPdf(`${title}.pdf`, ...(await Promise.all(sheets)))
    }
    case 'png':
      return picture('png', (drawn) => drawn.png())
    case 'jpg':
      return picture('jpeg', (drawn) => drawn.flatten({ background: '#fff' }).jpeg({ quality: 90 }))
    case 'webp':
      return picture('webp', (drawn) => drawn.webp({ quality: 90 }))
    case 'docx':
      return makeFile(`${title}.docx`, pages.flatMap(getTexts).join('\n'))
    case 'html':
    case 'prototype':
      return makeFile(`${title}.html`, await html())
    case 'handoff':
      return zip({
        'index.html': await html(),
        ...Object.fromEntries(
          await Promise.all(
            pages.map(async (each, at) => [`page ${at + 1}.svg`, await draw(each)]),
          ),
        ),
      })
    case 'fonts':
      return zip({ 'read me.txt': 'Every device has these fonts.' })
    case 'qvdesign':
      return new File([JSON.stringify(document)], `${title}.qvdesign`, { type: 'application/json' })
    default:
      return null
  }
}

const getTexts = ({ elements }: DesignPage) =>
  elements.flatMap((element) => (element.type === 'text' ? [element.text] : []))
