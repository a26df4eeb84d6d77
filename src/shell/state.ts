/** State of the current page load. A reload resets it. */
export const shell = {
  isAppLoaded: false,
  hasBootEnded: false,
  /** Resolves when the start has ended, even if it has failed. */
  boot: null as Promise<void> | null,
  /**
   * Another URL is about to load. Until then, don't take shared files from the device, because they
   * would be lost.
   */
  isLeaving: false,
  /**
   * The system had ended the app while the camera or the scanner was open, and has restarted it.
   */
  wasRestored: false,
  /** A website is open in the in-app browser. The user may change the account there. */
  hasOpenedWebsite: false,
  /** The sign-in callback that is being exchanged for a token. */
  signInCallback: null as { url: string; done: Promise<true> } | null,
}
