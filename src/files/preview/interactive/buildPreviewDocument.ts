import relay from './relay.js?raw'
import reporter from './reporter.js?raw'
import { PAGE_NONCE, withoutOutward } from './withoutOutward.ts'

/** Scripts and styles of its own may run; from elsewhere nothing comes, and nothing leaves. */
const PREVIEW_CSP =
  "default-src 'none'; script-src 'unsafe-inline'; style-src 'unsafe-inline'; img-src data:; font-src data:; media-src data:; connect-src 'none'; frame-src about:; worker-src 'none'; object-src 'none'; base-uri 'none'; form-action 'none'"

/**
 * Safari takes what a `javascript:` address answers for a new document, in which no reporter runs. Such
 * an address has no nonce, so this one needn't be secret. It stands in a policy of its own: in the one
 * above it would let the page load scripts from everywhere.
 */
const SCRIPTS_BY_ELEMENT = `script-src-elem 'nonce-${PAGE_NONCE}'; script-src-attr 'unsafe-inline'`

/** Lets the reporter read all markup that the page's scripts add, before it becomes elements. */
const READ_FIRST = "require-trusted-types-for 'script'"

/** Firefox looks up the names of all hosts that links lead to, and they can hold what somebody typed. */
const NO_LOOKUPS = '<meta http-equiv="x-dns-prefetch-control" content="off">'

/** For the `allow` of both frames. */
export const PREVIEW_FEATURES =
  "camera 'none'; microphone 'none'; geolocation 'none'; clipboard-read 'none'; clipboard-write 'none'; payment 'none'"

/**
 * The document of the preview's frame: a page that holds the given one in a second frame. Its
 * messages carry the token, which the given page never learns.
 */
export function buildPreviewDocument(html: string, token: string): string {
  // What stands in front of a page's own head becomes the start of it.
  const page = `<!DOCTYPE html>${[PREVIEW_CSP, SCRIPTS_BY_ELEMENT, READ_FIRST].map(policy).join('')}${NO_LOOKUPS}<script nonce="${PAGE_NONCE}">${callWith(reporter, { token, nonce: PAGE_NONCE })}</script>${withoutOutward(html)}`
  return `<!DOCTYPE html><html><head>${policy(PREVIEW_CSP)}<style>
html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0; background: white }
</style></head><body><script>${callWith(relay, { token, page, features: PREVIEW_FEATURES })}</script></body></html>`
}

/** The same page for a frame in which no script runs. */
export const buildStillDocument = (html: string): string =>
  `<!DOCTYPE html>${policy(PREVIEW_CSP)}${NO_LOOKUPS}${withoutOutward(html)}`

const policy = (content: string) =>
  `<meta http-equiv="Content-Security-Policy" content="${content}">`

/** A call of the script with values that nothing else on its page can read. None can end its element. */
function callWith(script: string, values: Record<string, string>): string {
  const names = Object.keys(values).join(', ')
  const texts = Object.values(values).map((value) =>
    JSON.stringify(value).replaceAll('<', String.raw`\u003c`),
  )
  return `(function (${names}) {${script}})(${texts.join(', ')})`
}
