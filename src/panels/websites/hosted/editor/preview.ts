import type { HostedSite } from '../sites/hostedSites.ts'
import type { SiteContent } from './content.ts'

/** Content security policy for previews in the version history: they can only load images. */
export const REVISION_POLICY = "default-src 'none'; img-src https: data:; style-src 'unsafe-inline'"
/**
 * Content security policy for previews of drafts. Unlike previews of revisions, they can also
 * load style sheets and fonts, not only images.
 */
export const DRAFT_POLICY =
  "default-src 'none'; img-src https: data:; style-src https: 'unsafe-inline'; font-src https: data:"

type SavedContent = Pick<SiteContent, 'content_html' | 'description_html' | 'sections'>

/** Builds an HTML document that previews a saved page, article or event. */
export function buildPreviewDocument(
  { site_url }: Pick<HostedSite, 'site_url'>,
  { content_html, description_html, sections }: SavedContent,
): string {
  const body =
    content_html ||
    description_html ||
    sections
      .map((section) => `<h2>${escapeHtml(section.heading)}</h2>${section.content_html}`)
      .join('')
  return `<!doctype html><html><head><meta name="viewport" content="width=device-width,initial-scale=1"><base href="${escapeHtml(site_url)}/"><style>${STYLE}</style></head><body>${body}</body></html>`
}

const STYLE = `body{font:15px/1.6 system-ui,sans-serif;margin:16px;overflow-wrap:anywhere}img{max-width:100%;height:auto}table{max-width:100%}`

const escapeHtml = (text: string) =>
  text
    .replaceAll('&', '&amp;')
    .replaceAll('"', '&quot;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
