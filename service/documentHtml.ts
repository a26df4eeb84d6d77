/*
 * Builds one HTML page as a string from a document's blocks. The design is read from the blocks
 * first, then each visible block is drawn by its type and wrapped in a section that carries its
 * own container style. Prices come from the pricing helpers, and texts from the document pass
 * through one escaping function before they reach the markup. The styles sit in the page head, so
 * the result needs no stylesheet file.
 */
import { formatMoney } from '../src/lib/money.ts'
import {
  amountOf,
  itemsOf,
  numberOf,
  storedTiers,
  subtotalOf,
  totalOf,
} from '../src/panels/companies/documents/blocks/pricing.ts'
import { readDocumentDesign } from '../src/panels/companies/documents/page/design.ts'
import {
  containerCss,
  pageCss,
  paperStyle,
} from '../src/panels/companies/documents/page/pageCss.ts'
import type {
  CompanyLines,
  DocumentBlock,
  DocumentMeta,
} from '../src/panels/companies/documents/records.ts'
import { typeLabel } from '../src/panels/companies/documents/vocabulary.ts'

export interface Printed {
  name: string
  doc_type: string
  blocks: DocumentBlock[]
  company: Partial<CompanyLines>
  meta: DocumentMeta
}

/** A document as a whole page, for the printer. */
export function documentHtml({ name, doc_type, blocks, company, meta }: Printed): string {
  const design = readDocumentDesign(blocks)
  const { fontFamily } = paperStyle(design)
  // Hidden blocks are only left out of the drawing: the design and the subtotal above and below
  // are computed from the full list.
  const visible = blocks.filter(({ is_visible }) => is_visible)
  const subtotal = subtotalOf(blocks)

  const drawBlock = (block: DocumentBlock): string => {
    const { block_type: type, title, body, config, clause } = block
    switch (type) {
      case 'brand_header':
        return `${design.logo ? `<img src="${design.logo.data_uri}" width="${design.logo_width ?? 88}" alt="">` : ''}<h1>${write(company.name)}</h1><p>${[company.phone, company.email, company.website].filter(Boolean).map(write).join(' · ')}</p>`
      case 'cover':
        return `<h2 class="qv-doc-heading">${write(title || typeLabel(doc_type))}</h2><p>No. ${write(meta.doc_number || '—')} · ${write(meta.date)}</p>`
      // An empty name falls back too, because of `||`, while an empty address or email leaves no
      // blank line behind.
      case 'party_block': {
        const { name: whom, address, email } = config?.prepared_for ?? {}
        return `<small>Prepared for</small><p><b>${write(whom || 'Sample client')}</b><br>${[address, email].filter(Boolean).map(write).join('<br>')}</p>`
      }
      case 'line_items':
        return table(
          ['Description', 'Qty', 'Total'],
          itemsOf(block).map((item) => [
            item.name,
            `${numberOf(item.qty, 1)} ${item.unit ?? ''}`,
            formatMoney(amountOf(item)),
          ]),
        )
      // `tier` must be in lower case to match: 'better' keeps only the option named "Better".
      // Without a tier, all the options are listed.
      case 'tiered_options':
        return table(
          ['Option', 'What it holds', 'Total'],
          storedTiers(block)
            .filter((option) => !block.tier || option.name.toLowerCase() === block.tier)
            .map((option) => [
              option.name,
              option.items.map((item) => item.name).join(', '),
              formatMoney(totalOf(option.items)),
            ]),
        )
      // Only null drops the line, so a subtotal of 0 is still printed.
      case 'totals':
        return subtotal === null ? '' : `<p class="total">Total <b>${formatMoney(subtotal)}</b></p>`
      case 'signature':
        return '<p class="line">Accepted by</p><p class="line">Date</p>'
      // Other block types are drawn as heading and text, where the clause's wording wins over the
      // block's own.
      default:
        return `${title || clause?.title ? `<h3 class="qv-doc-heading">${write(clause?.title ?? title)}</h3>` : ''}<p class="qv-doc-body">${write(clause?.body ?? body)}</p>`
    }
  }
  const sections = visible.map(
    (block) =>
      `<section data-doc-type="${write(block.block_type)}" style="${write(containerCss(block.config?.surface ?? {}))}">${drawBlock(block)}</section>`,
  )
  // The order of the styles matters: the design's rules come after the base, so they win at equal
  // specificity.
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>${write(name)}</title><style>${BASE}
body{font-family:${fontFamily}}
${pageCss(design)}</style></head><body class="qv-document-paper">${sections.join('')}<footer class="qv-doc-footer">${write(design.footer_text)}</footer></body></html>`
}

const BASE =
  'body{max-width:660px;margin:0 auto;padding:24px;background:#fff;color:#1f2937;font-size:13px;line-height:1.5}section{padding:12px 0}table{width:100%;border-collapse:collapse}th,td{padding:6px;text-align:start;border-bottom:1px solid #e5e7eb}.qv-doc-body{white-space:pre-wrap}.total{text-align:end;font-size:16px}.line{margin-top:40px;border-top:1px solid #d1d5db}'

/**
 * Escapes the texts itself, so callers pass them raw. An undefined text becomes an empty cell,
 * which keeps the columns aligned.
 */
function table(heads: string[], rows: (string | undefined)[][]): string {
  const cells = (tag: string, texts: (string | undefined)[]) =>
    `<tr>${texts.map((text) => `<${tag}>${write(text)}</${tag}>`).join('')}</tr>`
  return `<table><thead>${cells('th', heads)}</thead><tbody>${rows.map((row) => cells('td', row)).join('')}</tbody></table>`
}

/**
 * Turns the five special characters into numeric references, so "A & B" becomes "A &#38; B".
 * Anything but a string gives empty text, so numbers must be formatted before they get here.
 */
const write = (text: unknown): string =>
  (typeof text === 'string' ? text : '').replace(/[&<>"']/g, (sign) => `&#${sign.charCodeAt(0)};`)
