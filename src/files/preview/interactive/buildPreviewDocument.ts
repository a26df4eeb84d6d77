import relay from './relay.js?raw'
import reporter from './reporter.js?raw'
import { PAGE_NONCE, removeExternalElements } from './removeExternalElements.ts'

/**
 * Content policy for previewed pages. They can run their own scripts and styles, but can't load
 * anything from elsewhere or send anything out.
 */
const PREVIEW_CSP =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data:; font-src data:; media-src data:; connect-src 'none'; frame-src about:; worker-src 'none'; object-src 'none'; base-uri 'none'; form-action 'none'"

/**
 * Content policy that blocks `javascript:` URLs, because Safari opens their result as a new
 * document without the reporter script. The nonce isn't secret. In `PREVIEW_CSP`, it would allow
 * the page to load scripts from any origin, so this policy is separate.
 */
const SCRIPTS_BY_ELEMENT = `script-src-elem 'nonce-${PAGE_NONCE}'; script-src-attr 'unsafe-inline'`

/**
 * Content policy that requires a check of all HTML that the page's scripts add. The reporter script
 * performs this check before the HTML is parsed.
 */
const REQUIRE_TRUSTED_TYPES = "require-trusted-types-for 'script'"

/**
 * Keeps Firefox from looking up the host names of all links in advance, because they could contain
 * text that the user has typed.
 */
const NO_DNS_PREFETCH = '<meta http-equiv="x-dns-prefetch-control" content="off">'

/** Value of the `allow` attribute for both nested frames of the preview. */
export const PREVIEW_FEATURES =
  "camera 'none'; microphone 'none'; geolocation 'none'; clipboard-read 'none'; clipboard-write 'none'; payment 'none'"

/**
 * Builds the document for the preview's iframe. It displays the given page in a nested iframe and
 * reports that page's state to the app. The reports include `token`, which the scripts of the given
 * page can't read, so they can't send fake reports.
 */
export function buildPreviewDocument(html: string, token: string): string {
  // Put these tags in front of the page. The HTML parser moves them into the page's own head.
  const page = `<!DOCTYPE html>${[PREVIEW_CSP, SCRIPTS_BY_ELEMENT, REQUIRE_TRUSTED_TYPES].map(createContentSecurityPolicyTag).join('')}${NO_DNS_PREFETCH}<script nonce="${PAGE_NONCE}">${wrapScriptWithVariables(reporter, { token, nonce: PAGE_NONCE })}</script>${removeExternalElements(html)}`
  return `<!DOCTYPE html><html><head>${createContentSecurityPolicyTag(PREVIEW_CSP)}<style>
html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0; background: white }
</style></head><body><script>${wrapScriptWithVariables(relay, { token, page, features: PREVIEW_FEATURES })}</script></body></html>`
}

/** Builds the document for a preview in which no scripts run. */
export const buildPreviewWithoutScripts = (html: string): string =>
  `<!DOCTYPE html>${createContentSecurityPolicyTag(PREVIEW_CSP)}${NO_DNS_PREFETCH}${removeExternalElements(html)}`

const createContentSecurityPolicyTag = (policy: string) =>
  `<meta http-equiv="Content-Security-Policy" content="${policy}">`

/**
 * Wraps a script in a function and calls it with the values, so that nothing else on the page can
 * read them. Escapes "<", so that no value can end the script element.
 */
function wrapScriptWithVariables(script: string, variables: Record<string, string>): string {
  const names = Object.keys(variables).join(', ')
  const texts = Object.values(variables).map((value) =>
    JSON.stringify(value).replaceAll('<', String.raw`\u003c`),
  )
  return `(function (${names}) {${script}})(${texts.join(', ')})`
}
