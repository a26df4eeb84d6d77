/**
 * The app's own files, built or not. All other addresses belong to the service, which responds to
 * unknown ones with a 404 and never with the page.
 */
export const isAppFile = (path: string) =>
  /^\/(?:(?:assets|vendor|images\/tool-heroes|src|node_modules)\/|favicon|quorvin-|@)/.test(path)
