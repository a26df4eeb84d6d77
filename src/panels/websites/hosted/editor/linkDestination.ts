import { isSafeLinkHref, webAddress } from '../../../../lib/urls.ts'

const WHOLE = /^(https?:\/\/[^/]|mailto:.|tel:.|#|\/(?![/\\]))/i

/** Where a link in a text leads, of what somebody has typed for it: "example.com" too. */
export const linkDestination = (typed: string): string | undefined =>
  WHOLE.test(typed) && isSafeLinkHref(typed) ? typed : webAddress(typed)
