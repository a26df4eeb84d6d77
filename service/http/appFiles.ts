/**
 * Returns whether a path is a file of the app, either built or from the development server. All
 * other paths belong to the service, which responds to unknown ones with a 404 instead of the app's
 * page.
 */
export const isAppFile = (path: string) =>
  /^\/(?:(?:assets|vendor|images\/tool-heroes|src|node_modules)\/|favicon|quorvin-|@)/.test(path)
