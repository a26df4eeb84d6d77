import { version } from '../../package.json'

/** Where the service answers: its interface and its sign-in page. */
export const serviceOrigin = new URL(String(import.meta.env.VITE_SERVICE_ORIGIN)).origin
/** Where the service's pages and links live. */
export const webOrigin = serviceOrigin
export const appVersion = version
