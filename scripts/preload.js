const arrivals = new Map()
/** The page knows of these. */
const replaced = new Set()

/**
 * Runs before every `import()` of the built app. A browser never asks again for a module that
 * failed to load, so nothing is imported until all its files have come: after a lost connection the
 * next try then really is one.
 */
export async function __vitePreload(load, files = []) {
  await Promise.all(files.map(bring))
  return load()
}

/** The same where what was loaded is a function that gives the module. */
export async function __vitePreloadThunk(load, files) {
  const give = await __vitePreload(load, files)
  return give?.()
}

function bring(file) {
  // A whole address: the phone shell sends those that begin with a slash to the service.
  const { href, pathname } = new URL(import.meta.env.BASE_URL + file, document.baseURI)
  const known = arrivals.get(href)
  // It may have begun while the line was away: whoever came later asks once more, all together.
  if (known) return known.catch(() => arrivals.get(href) ?? bring(file))
  const isInPage = document.querySelector(`[href="${pathname}"], [src="${pathname}"]`)
  const arrival = isInPage ? Promise.resolve() : href.endsWith('.css') ? addStyle(href) : read(href)
  arrivals.set(href, arrival)
  arrival.catch(() => arrivals.delete(href))
  return arrival
}

/** Leaves the file in the browser's cache, where the page finds it. */
async function read(href) {
  // What a proxy has once answered in its place may be kept there, also the way to its sign-in.
  const problem = (await ask(href, 'default').catch(() => true)) && (await ask(href, 'reload'))
  if (!problem) return
  if (problem.name === 'ReplacedFile' && !replaced.has(href)) {
    replaced.add(href)
    window.dispatchEvent(new CustomEvent('quorvin:updated'))
  }
  throw problem
}

/** What is wrong with the answer, if anything. */
async function ask(href, cache) {
  const response = await fetch(href, { cache })
  const { ok, status } = response
  const type = response.headers.get('Content-Type') ?? 'text/javascript'
  if (ok && /javascript|css/.test(type)) {
    await response.arrayBuffer()
    return null
  }
  const problem = new Error(`${href} answers ${status}, ${type}`)
  // Some services answer with the app's page once a release has replaced the file. A sign-in page is
  // another one: the file may be there behind it.
  const isAppPage = ok && (await response.text()).includes('window.Quorvin')
  if (isAppPage || status === 404 || status === 410) problem.name = 'ReplacedFile'
  return problem
}

async function addStyle(href) {
  if (await link(href).catch(() => false)) return
  // The link doesn't tell why.
  await read(href)
  await link(href)
}

/** Tells whether any styles have come: to some browsers a page in their place is an empty sheet. */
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
