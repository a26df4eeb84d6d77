const arrivals = new Map()

/**
 * Runs before every `import()` of the built app. A browser never asks again for a module that
 * failed to load, so nothing is imported until all its files have come: after a lost connection the
 * next try then really is one.
 */
export async function __vitePreload(load, files = []) {
  await Promise.all(files.map(bring))
  return load()
}

function bring(file) {
  // A whole address: the phone shell sends those that begin with a slash to the service.
  const { href, pathname } = new URL(import.meta.env.BASE_URL + file, document.baseURI)
  const known = arrivals.get(href)
  if (known) return known
  const isInPage = document.querySelector(`[href="${pathname}"], [src="${pathname}"]`)
  const arrival = isInPage ? Promise.resolve() : href.endsWith('.css') ? addStyle(href) : read(href)
  arrivals.set(href, arrival)
  arrival.catch(() => arrivals.delete(href))
  return arrival
}

/** Leaves the script in the browser's cache, where the import finds it. */
async function read(href) {
  const response = await fetch(href)
  if (!response.ok) throw new Error(`${href} answers ${response.status}`)
  await response.arrayBuffer()
}

function addStyle(href) {
  const link = document.createElement('link')
  link.rel = 'stylesheet'
  link.href = href
  return new Promise((done, failed) => {
    link.onload = done
    link.onerror = () => {
      link.remove()
      failed(new Error(`${href} could not be loaded`))
    }
    document.head.append(link)
  })
}
