/** The web view's original `fetch`, saved before `installMobileFetch` replaces it. */
export const nativeFetch: typeof window.fetch = window.fetch.bind(window)

/** Timeout for requests, in case the service doesn't respond. */
export const REQUEST_TIMEOUT_MS = 15_000
