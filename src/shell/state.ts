/** State of the phone app since the page was loaded. A reload resets it. */
export const shell = {
  isAppLoaded: false,
  hasBootEnded: false,
  /** Resolves when the app has finished starting, even if the start has failed. */
  boot: null as Promise<void> | null,
  /**
   * Whether the page is about to be replaced by another URL. While this is true, don't take shared
   * files from the device, because they would be lost.
   */
  isLeaving: false,
  /**
   * Whether the system closed the app while the camera or the scanner was open, and has restarted
   * it.
   */
  wasRestored: false,
  /**
   * Whether a website was opened in the in-app browser. When that browser is closed, the session is
   * refreshed, because the user may have changed the account there.
   */
  hasOpenedWebsite: false,
  /** The sign-in callback that is being exchanged for a token. */
  signInCallback: null as { url: string; done: Promise<void> } | null,
}
