/** What this page load knows. A reload starts from scratch. */
export const shell = {
  isAppLoaded: false,
  hasBootEnded: false,
  /** A link has called another address: nothing is to be taken from the device any more. */
  isLeaving: false,
  /** The system had ended the app while the camera or the scanner was open. */
  wasRestored: false,
  /** The in-app browser shows a website, whose visit may have changed the account. */
  hasOpenedWebsite: false,
  /** The sign-in callback that is being exchanged for a token. */
  callback: null as { url: string; done: Promise<true> } | null,
}
