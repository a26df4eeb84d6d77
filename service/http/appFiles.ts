/**
 * Returns whether a URL path belongs to a file of the app, either built or from the development
 * server. The service handles all other paths, and responds to unknown ones with a 404.
 */
export const isAppFile = (path: string) =>
  /^\/(?:(?:assets|vendor|images\/tool-heroes|src|node_modules)\/|favicon|quorvin-|@)/.test(path)
