/** The web view's own request function, kept from before the router takes its place. */
export const nativeFetch: typeof window.fetch = window.fetch.bind(window)

/** A service that doesn't answer must not keep the phone waiting. */
export const WAIT_MS = 15_000
