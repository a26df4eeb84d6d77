import relay from './relay.js?raw'
import reporter from './reporter.js?raw'

/** Scripts and styles of its own may run; from elsewhere nothing comes, and nothing leaves. */
const PREVIEW_CSP =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data:; font-src data:; media-src data:; connect-src 'none'; frame-src about:; worker-src 'none'; object-src 'none'; base-uri 'none'; form-action 'none'"

/** For the `allow` of both frames. */
export const PREVIEW_FEATURES =
  "camera 'none'; microphone 'none'; geolocation 'none'; clipboard-read 'none'; clipboard-write 'none'; payment 'none'"

/** What would load, lead or connect elsewhere. */
const OUTWARD =
  'base, meta[http-equiv], iframe, frame, object, embed, link[rel~="preconnect" i], link[rel~="dns-prefetch" i]'

/**
 * The document of the preview's frame: a page that holds the given one in a second frame. Its
 * messages carry the token, which the given page never learns.
 */
export function buildPreviewDocument(html: string, token: string): string {
  const page = new DOMParser().parseFromString(html, 'text/html')
  for (const element of page.querySelectorAll(OUTWARD)) element.remove()
  const script = page.createElement('script')
  script.textContent = callWith(reporter, { token })
  page.head.prepend(policy(page), script)
  // The reporter can't look into shadow roots that come from markup, so none may.
  const markup = page.documentElement.outerHTML.replaceAll(/shadowrootmode/gi, 'data-shadow-root')
  const inner = `<!DOCTYPE html>${markup}`
  return `<!DOCTYPE html><html><head>${policy(page).outerHTML}<style>
html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0; background: white }
</style></head><body><script>${callWith(relay, { token, page: inner, features: PREVIEW_FEATURES })}</script></body></html>`
}

function policy(page: Document): HTMLMetaElement {
  const meta = page.createElement('meta')
  meta.httpEquiv = 'Content-Security-Policy'
  meta.content = PREVIEW_CSP
  return meta
}

/** Runs a script with values that nothing else on its page can read, nor end its element with. */
function callWith(script: string, values: Record<string, string>): string {
  const names = Object.keys(values).join(', ')
  const texts = Object.values(values).map((value) =>
    JSON.stringify(value).replaceAll('<', String.raw`\u003c`),
  )
  return `(function (${names}) {${script}})(${texts.join(', ')})`
}
