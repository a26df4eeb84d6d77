import { version } from '../../package.json'

/** Origin of the service's API and its sign-in page. */
export const serviceOrigin = new URL(String(import.meta.env.VITE_SERVICE_ORIGIN)).origin
/** Origin of the service's web pages and links. */
export const webOrigin = serviceOrigin
export const appVersion = version
