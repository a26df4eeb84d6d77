import sharp from 'sharp'
import { renderDocumentPages, PAGE, layOutTextPages, type Sheet } from './paper.ts'
import { markdownToText } from './plainText.ts'
import { extractFileText } from './extractFileText.ts'

/**
 * Creates a PDF. Each part is a Markdown text, which can fill several pages, or a page that was
 * already laid out.
 */
export function createPdf(name: string, ...parts: readonly (string | Sheet)[]): File {
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    '',
    '<</Type/Font/Subtype/Type1/BaseFont/Courier/Encoding/WinAnsiEncoding>>',
  ]
  const addPdfObject = (object: string) => `${objects.push(object)} 0 R`
  const addPdfStream = (content: string, attributes = '') =>
    addPdfObject(`<</Length ${content.length}${attributes}>>stream\n${content}\nendstream`)
  const sheets = parts.flatMap((part) =>
    typeof part === 'string' ? renderMarkdownPages(part) : part,
  )
  const pages = sheets.map(({ width, height, drawn, photo }) => {
    const image =
      photo &&
      addPdfStream(
        photo.jpeg.toString('latin1'),
        `/Type/XObject/Subtype/Image/Width ${photo.width}/Height ${photo.height}/ColorSpace/DeviceRGB/BitsPerComponent 8/Filter/DCTDecode`,
      )
    const used = `/Font<</F1 3 0 R>>${image ? `/XObject<</Photo ${image}>>` : ''}`
    return addPdfObject(
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${width} ${height}]/Contents ${addPdfStream(drawn)}/Resources<<${used}>>>>`,
    )
  })
  objects[1] = `<</Type/Pages/Kids[${pages.join(' ')}]/Count ${pages.length}>>`

  let file = '%PDF-1.4\n'
  const places = objects.map((object, index) => {
    const place = String(file.length).padStart(10, '0')
    file += `${index + 1} 0 obj${object}\nendobj\n`
    return `${place} 00000 n \n`
  })
  const size = objects.length + 1
  file += `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer<</Size ${size}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF`
  return new File([Buffer.from(file, 'latin1')], name, { type: 'application/pdf' })
}

function renderMarkdownPages(markdown: string): Sheet[] {
  const headings = markdown.match(/^#.*/gm) ?? []
  return renderDocumentPages(
    layOutTextPages(markdownToTextWithoutEmoji(markdown)),
    [],
    headings.map(markdownToTextWithoutEmoji),
  )
}

/** Removes emoji, which the PDF's font doesn't have. */
const markdownToTextWithoutEmoji = (markdown: string) =>
  markdownToText(markdown).replace(/(?![©®™])\p{Extended_Pictographic}\uFE0F?\s*/gu, '')

/** Converts a file for `createPdf`: an image to a page, and any other file to its text. */
export const convertFileToPdfContent = async (file: File): Promise<string | Sheet> =>
  file.type.startsWith('image/')
    ? createPdfPageWithPhoto(await file.arrayBuffer()).catch(
        () => `${file.name} can’t be displayed here.`,
      )
    : (await extractFileText(file)) || `${file.name} has no text.`

/** Maximum width and height of images, in pixels. This is enough to print them on letter paper. */
const MAX_PIXELS = 2200

/** Creates a page that contains a single image, as large as possible. */
export async function createPdfPageWithPhoto(
  picture: Buffer | ArrayBuffer,
  page = PAGE,
): Promise<Sheet> {
  const { data: jpeg, info } = await sharp(picture, { density: 144 })
    .rotate()
    .resize({ width: MAX_PIXELS, height: MAX_PIXELS, fit: 'inside', withoutEnlargement: true })
    .flatten({ background: '#fff' })
    .toColourspace('srgb')
    .jpeg({ quality: 90 })
    .toBuffer({ resolveWithObject: true })
  const scale = Math.min(page.width / info.width, page.height / info.height)
  const [width, height] = [info.width * scale, info.height * scale]
  const place = [width, 0, 0, height, (page.width - width) / 2, (page.height - height) / 2]
  const drawn = `${place.map((part) => part.toFixed(2)).join(' ')} cm /Photo Do`
  return { ...page, drawn, photo: { jpeg, width: info.width, height: info.height } }
}
