const arrivals = new Map()
/** Replaced files that the page has already been notified of. */
const replaced = new Set()

/**
 * Runs before every `import()` of the built app. Browsers never retry a module that has failed to
 * load, so all of its files are downloaded first. If the connection is lost, the next attempt then
 * really is a new one.
 */
export async function __vitePreload(load, files = []) {
  await Promise.all(files.map(bring))
  return load()
}

/** The same for imports that return a function, which returns the module. */
export async function __vitePreloadThunk(load, files) {
  const give = await __vitePreload(load, files)
  return give?.()
}

function bring(file) {
  // Use the full URL: the phone shell sends URLs that begin with a slash to the service.
  const { href, pathname } = new URL(import.meta.env.BASE_URL + file, document.baseURI)
  const known = arrivals.get(href)
  // The earlier attempt may have started while the device was offline. If it fails, everyone who
  // has waited for it shares a new one.
  if (known) return known.catch(() => arrivals.get(href) ?? bring(file))
  const isInPage = document.querySelector(`[href="${pathname}"], [src="${pathname}"]`)
  const arrival = isInPage ? Promise.resolve() : href.endsWith('.css') ? addStyle(href) : read(href)
  arrivals.set(href, arrival)
  arrival.catch(() => arrivals.delete(href))
  return arrival
}

/** Downloads the file into the browser's cache, where the page then finds it. */
async function read(href) {
  // A proxy may have responded with something else before, such as a redirect to its sign-in page.
  // The browser may have cached that, so request the file again.
  const problem = (await ask(href, 'default').catch(() => true)) && (await ask(href, 'reload'))
  if (!problem) return
  if (problem.name === 'ReplacedFile' && !replaced.has(href)) {
    replaced.add(href)
    window.dispatchEvent(new CustomEvent('quorvin:updated'))
  }
  throw problem
}

/** Requests the file. Returns an error if the response isn't the file, and null otherwise. */
async function ask(href, cache) {
  const response = await fetch(href, { cache })
  const { ok, status } = response
  const type = response.headers.get('Content-Type') ?? 'text/javascript'
  if (ok && /javascript|css/.test(type)) {
    await response.arrayBuffer()
    return null
  }
  const problem = new Error(`${href} answers ${status}, ${type}`)
  // If a release has replaced the file, some services respond with the app's page. A sign-in page
  // is different: the file may still exist behind it.
  const isAppPage = ok && (await response.text()).includes('window.Quorvin')
  if (isAppPage || status === 404 || status === 410) problem.name = 'ReplacedFile'
  return problem
}

async function addStyle(href) {
  if (await link(href).catch(() => false)) return
  // The `<link>` doesn't tell why it has failed, so request the file itself.
  await read(href)
  await link(href)
}

/**
 * Returns whether the style sheet contains any rules. Some browsers load an HTML page in its place
 * as an empty sheet.
 */
function link(href) {
  const element = document.createElement('link')
  element.rel = 'stylesheet'
  element.href = href
  return new Promise((tell, failed) => {
    element.onload = () => {
      const hasStyles = element.sheet?.cssRules.length > 0
      if (!hasStyles) element.remove()
      tell(hasStyles)
    }
    element.onerror = () => {
      element.remove()
      failed(new Error(`${href} could not be loaded`))
    }
    document.head.append(element)
  })
}
