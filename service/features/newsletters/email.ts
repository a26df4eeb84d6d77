import type { DesignPage } from '../../../src/creatives/document/records.ts'
import { escapeXml } from '../../company/xml.ts'

/** One part of a newsletter email: a text or an image. */
export type Block = TextBlock | ImageBlock

interface TextBlock {
  kind: 'text'
  text: string
  isHeading?: boolean
}

export interface ImageBlock {
  kind: 'image'
  id: string
  /** Id of the stored image file. The email loads it from a public URL. */
  file_id: number
  alt: string
}

export const getNewsletterImageUrl = ({ file_id }: Pick<ImageBlock, 'file_id'>) =>
  `/uploads/newsletters/${file_id}`

export const findImageBlocks = (blocks: readonly Block[]) =>
  blocks.filter((block) => block.kind === 'image')

/**
 * Renders a complete newsletter email. It has a single column, because all email programs can
 * display that.
 */
export const renderNewsletterEmail = (subject: string, blocks: readonly Block[]) => `<!doctype html>
<html lang="en"><head><meta charset="utf-8"><title>${escapeXml(subject)}</title></head>
<body style="margin:0;background:#f7f4ee;font-family:Arial,sans-serif;color:#16324f">
<table role="presentation" width="100%"><tr><td align="center" style="padding:16px">
<table role="presentation" width="100%" style="max-width:600px;background:#ffffff">
${blocks.map((block) => `<tr><td style="padding:12px 24px">${renderNewsletterBlock(block)}</td></tr>`).join('\n')}
<tr><td style="padding:12px 24px"><a href="https://brightwater.example/estimate" style="color:#b35c00">Ask for a free estimate</a></td></tr>
<tr><td style="padding:16px 24px;font-size:12px;color:#5b6b78">*|LIST:ADDRESS|* · <a href="https://mail.example/unsubscribe" style="color:inherit">Unsubscribe</a></td></tr>
</table></td></tr></table></body></html>`

const renderNewsletterBlock = (block: Block) =>
  block.kind === 'image'
    ? `<img src="${getNewsletterImageUrl(block)}" alt="${escapeXml(block.alt)}" style="display:block;width:100%;height:auto">`
    : block.isHeading
      ? `<h1 style="margin:0;font-size:28px;line-height:34px">${escapeXml(block.text)}</h1>`
      : `<p style="margin:0;font-size:16px;line-height:24px">${escapeXml(block.text)}</p>`

const MIN_HEADING_SIZE = 60

/**
 * Converts a page of a design into texts and images, from top to bottom. Shapes and drawings are
 * left out, and mentioned in a warning.
 */
export function convertDesignPageToEmailBlocks({ elements }: DesignPage): {
  blocks: Block[]
  warnings: string[]
} {
  const blocks = elements
    .toSorted((one, other) => one.y - other.y)
    .flatMap((element, index): Block[] => {
      if (element.type === 'text')
        return [
          {
            kind: 'text',
            text: element.text,
            isHeading: (element.font_size ?? 0) >= MIN_HEADING_SIZE,
          },
        ]
      return element.type === 'image' && element.file_id
        ? [{ kind: 'image', id: `image-${index}`, file_id: element.file_id, alt: element.name }]
        : []
    })
  const lost = elements.length - blocks.length
  return {
    blocks,
    warnings: [
      'Everything is now in a single column.',
      ...(lost > 0 ? [`These shapes and drawings weren’t included: ${lost}.`] : []),
    ],
  }
}
