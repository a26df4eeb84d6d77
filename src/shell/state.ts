/** State of the phone app since the page was loaded. A reload resets it. */
export const shell = {
  isAppLoaded: false,
  hasBootEnded: false,
  /** Resolves when the app has finished starting, even if the start has failed. */
  boot: null as Promise<void> | null,
  /**
   * Whether another URL is about to load. Until then, don't take shared files from the device,
   * because they would be lost.
   */
  isLeaving: false,
  /**
   * Whether the system closed the app while the camera or the scanner was open, and has restarted
   * it.
   */
  wasRestored: false,
  /** Whether a website is open in the in-app browser, where the user may change the account. */
  hasOpenedWebsite: false,
  /** The sign-in callback that is being exchanged for a token. */
  signInCallback: null as { url: string; done: Promise<true> } | null,
}
