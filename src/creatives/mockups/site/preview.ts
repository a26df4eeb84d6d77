/*
 * Turns one page of a site template into a complete HTML document held in a single string. The
 * page key selects a list of sections, each section is rendered in order, and the results are
 * placed between a header and footer that show the template name. Everything is built by string
 * concatenation, so plain texts have to be escaped, section HTML sanitized and style values
 * stripped before they are inserted. Pictures are embedded from the template's own assets, so
 * displaying them needs no request.
 */
import { createHtmlSanitizer } from '../../../lib/markup.ts'
import { toObjectList, toTextOrEmpty } from '../../../lib/read.ts'
import { escapeSiteText } from './sectionText.ts'
import type { SiteSection, SiteTemplate } from './template.ts'

/**
 * Sanitizes the HTML of a section in a site template. Only formatted text is kept: links, pictures
 * and everything else that could send a request are removed.
 */
const sanitizeSectionHtml = createHtmlSanitizer({
  tags: [
    ...['p', 'br', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'ul', 'ol', 'li', 'blockquote'],
    ...['strong', 'b', 'em', 'i', 'u', 'span', 'div', 'table', 'tbody', 'tr', 'td', 'th', 'hr'],
  ],
  attributes: [],
  styles: [],
  tagsRemovedWithContent: ['script', 'style', 'iframe', 'object', 'embed', 'form', 'input', 'svg'],
})

/**
 * Blocks everything except the embedded pictures and the inline style element that the preview
 * consists of. The policy isn't part of the returned HTML, so it only takes effect where the code
 * that displays the preview applies it.
 */
export const PREVIEW_POLICY = "default-src 'none'; img-src data:; style-src 'unsafe-inline'"

/**
 * Returns the HTML for a preview of one page of a site template. This is only an approximation,
 * because hosted sites have their own renderer.
 */
export function renderSiteTemplatePreview(template: SiteTemplate, pageKey: string): string {
  const name = escapeSiteText(template.name)
  // A page key without a layout gives a page with just the header and footer.
  const sections = template.layouts[pageKey] ?? []
  return `<!doctype html><html><head><meta charset="utf-8"><meta name="viewport" content="width=device-width,initial-scale=1"><style>${getSiteCss(template)}</style></head><body><header><b>${name}</b><span>Home　Services　Contact</span></header>${sections.map((section) => renderSiteSectionHtml(section, template)).join('')}<footer><span>${name}</span><span>Contact · Privacy</span></footer></body></html>`
}

function renderSiteSectionHtml(section: SiteSection, { assets }: SiteTemplate): string {
  const { section_type: type, heading, settings, content_html } = section
  const level = type === 'hero' ? 'h1' : 'h2'
  const label = toTextOrEmpty(settings['button_label'])
  const textHtml = `<div><${level}>${escapeSiteText(heading)}</${level}>${sanitizeSectionHtml(content_html)}${label && `<button>${escapeSiteText(label)}</button>`}</div>`
  const key = toTextOrEmpty(settings['image_url'])
  // The setting holds a key of the assets, not an address to load. Checking own properties keeps a
  // key such as "constructor" from matching something inherited by the object. Without a match,
  // the picture is left out.
  const asset = Object.hasOwn(assets, key) ? assets[key] : undefined
  const picture = asset
    ? `<img src="data:image/${getImageFormat(key)};base64,${escapeSiteText(asset.base64)}" alt="${escapeSiteText(toTextOrEmpty(settings['image_alt']))}">`
    : ''
  // Items keep the field names of the section type they were written for, so all variants are
  // tried in turn. An FAQ item with q "Parking?" and no title gets the heading "Parking?".
  const items = toObjectList(settings['items'])
    .map(
      (item) =>
        `<div><h3>${escapeSiteText(toTextOrEmpty(item['title'] || item['q'] || item['name']))}</h3><p>${escapeSiteText(toTextOrEmpty(item['text'] || item['a'] || item['quote']))}</p></div>`,
    )
    .join('')
  return `<section class="${escapeSiteText(type)}">${
    type === 'text_image' ? `<div class="pair">${textHtml}${picture}</div>` : textHtml + picture
  }${items && `<div class="items">${items}</div>`}${
    type === 'contact_form' ? '<p>Name　Email　Message</p><button>Send message</button>' : ''
  }</section>`
}

/**
 * Relies on the endings that createAssetEntry gives to keys. Anything other than PNG or WebP
 * counts as JPEG, so "assets/x.jpg" becomes "image/jpeg".
 */
const getImageFormat = (key: string) =>
  key.endsWith('.png') ? 'png' : key.endsWith('.webp') ? 'webp' : 'jpeg'

function getSiteCss({ style }: SiteTemplate): string {
  const { primary, accent, background, text, font } = style
  // Remove the characters that could end the CSS rule.
  const escapeCssValue = (value: string) => escapeSiteText(value).replaceAll(/[;{}]/g, '')
  // Converting to numbers means that these two values need no escaping in the CSS. A radius of 0
  // is kept, whereas a width of 0 becomes 1200.
  const radius = Number(style.radius) || 0
  const width = Number(style.width) || 1200
  return [
    `*{box-sizing:border-box}body{margin:0;font:16px/1.6 ${escapeCssValue(font)},sans-serif;background:${escapeCssValue(background)};color:${escapeCssValue(text)}}`,
    `header,footer{display:flex;justify-content:space-between;padding:16px 5%;background:${escapeCssValue(primary)};color:#fff}`,
    `section{padding:36px 5%;max-width:${width}px;margin:auto}h1{font-size:clamp(24px,4vw,44px);line-height:1.2}h2{font-size:26px}h1,h2,h3{color:${escapeCssValue(primary)}}`,
    `.hero{max-width:none;background:linear-gradient(125deg,${escapeCssValue(primary)},${escapeCssValue(accent)});color:#fff}.hero h1{color:#fff}`,
    '.pair{display:grid;grid-template-columns:1fr 1fr;gap:24px}@media(max-width:600px){.pair{grid-template-columns:1fr}}',
    `img{max-width:100%;max-height:300px;object-fit:contain;border-radius:${radius}px}`,
    `button{border:0;background:${escapeCssValue(accent)};color:#161223;padding:10px 18px;border-radius:${radius}px}`,
    '.items{display:flex;flex-wrap:wrap;gap:16px}.items>div{flex:1;min-width:140px;border:1px solid #ddd;padding:16px;border-radius:5px}',
  ].join('')
}
