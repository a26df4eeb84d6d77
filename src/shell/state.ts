/** What this page load knows. A reload starts from scratch. */
export const shell = {
  isAppLoaded: false,
  hasBootEnded: false,
  /** The start, whatever comes of it. */
  boot: null as Promise<void> | null,
  /** Another address is about to load. What the device still has to hand over is left to that page. */
  isLeaving: false,
  /** The system had killed the app while the camera or the scanner was open, and started it again. */
  wasRestored: false,
  /** The in-app browser shows a website, whose visit may have changed the account. */
  hasOpenedWebsite: false,
  /** The sign-in link that is being exchanged for a token. */
  signInCallback: null as { url: string; done: Promise<true> } | null,
}
