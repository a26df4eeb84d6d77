/**
 * The app's own files, built or not. Every other address is the service's: an unknown one answers
 * 404, never the page.
 */
export const isAppFile = (path: string) =>
  /^\/(?:(?:assets|vendor|images\/tool-heroes|src|node_modules)\/|favicon|quorvin-|@)/.test(path)
