import { isSafeLinkHref, webAddress } from '../../../../lib/urls.ts'

const WHOLE = /^(https?:\/\/[^/]|mailto:.|tel:.|#|\/(?![/\\]))/i

/** Returns the URL for a link that the user has typed, such as "example.com". */
export const linkDestination = (typed: string): string | undefined =>
  WHOLE.test(typed) && isSafeLinkHref(typed) ? typed : webAddress(typed)
