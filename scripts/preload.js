/** The pending or finished download of each file, by URL. */
const downloads = new Map()
/** Replaced files that the page has already been notified of. */
const reportedReplacements = new Set()

/**
 * Runs before every `import()` of the built app. Browsers never retry a module that has failed to
 * load, so all of its files are downloaded first. If the connection is lost, the next attempt then
 * really is a new one.
 */
export async function __vitePreload(load, files = []) {
  await Promise.all(files.map(download))
  return load()
}

/** The same for imports that return a function, which returns the module. */
export async function __vitePreloadThunk(load, files) {
  const getModule = await __vitePreload(load, files)
  return getModule?.()
}

function download(file) {
  // Use the full URL: the phone shell sends URLs that begin with a slash to the service.
  const { href, pathname } = new URL(import.meta.env.BASE_URL + file, document.baseURI)
  const earlierDownload = downloads.get(href)
  // The earlier attempt may have started while the device was offline. If it fails, everyone who
  // has waited for it shares a new one.
  if (earlierDownload) return earlierDownload.catch(() => downloads.get(href) ?? download(file))
  const isLoaded = document.querySelector(`[href="${pathname}"], [src="${pathname}"]`)
  const newDownload = isLoaded
    ? Promise.resolve()
    : href.endsWith('.css')
      ? loadStyleSheet(href)
      : fetchIntoCache(href)
  downloads.set(href, newDownload)
  newDownload.catch(() => downloads.delete(href))
  return newDownload
}

/** Downloads the file into the browser's cache, where the page then finds it. */
async function fetchIntoCache(href) {
  // A proxy may have responded with something else before, such as a redirect to its sign-in page.
  // The browser may have cached that, so request the file again.
  const error =
    (await requestFile(href, 'default').catch(() => true)) && (await requestFile(href, 'reload'))
  if (!error) return
  if (error.name === 'ReplacedFile' && !reportedReplacements.has(href)) {
    reportedReplacements.add(href)
    window.dispatchEvent(new CustomEvent('quorvin:updated'))
  }
  throw error
}

/** Requests the file. Returns an error if the response isn't the file, and null otherwise. */
async function requestFile(href, cache) {
  const response = await fetch(href, { cache })
  const { ok, status } = response
  const type = response.headers.get('Content-Type') ?? 'text/javascript'
  if (ok && /javascript|css/.test(type)) {
    await response.arrayBuffer()
    return null
  }
  const error = new Error(`${href} returned ${status}, ${type}`)
  // If a release has replaced the file, some services respond with the app's page. A sign-in page
  // is different: the file may still exist behind it.
  const isAppPage = ok && (await response.text()).includes('window.Quorvin')
  if (isAppPage || status === 404 || status === 410) error.name = 'ReplacedFile'
  return error
}

async function loadStyleSheet(href) {
  if (await insertStyleLink(href).catch(() => false)) return
  // The `<link>` doesn't say why it has failed, so request the file itself.
  await fetchIntoCache(href)
  await insertStyleLink(href)
}

/**
 * Returns whether the style sheet contains any rules. Some browsers load an HTML page in its place
 * as an empty sheet.
 */
function insertStyleLink(href) {
  const element = document.createElement('link')
  element.rel = 'stylesheet'
  element.href = href
  return new Promise((resolve, reject) => {
    element.onload = () => {
      const hasStyles = element.sheet?.cssRules.length > 0
      if (!hasStyles) element.remove()
      resolve(hasStyles)
    }
    element.onerror = () => {
      element.remove()
      reject(new Error(`${href} could not be loaded`))
    }
    document.head.append(element)
  })
}
