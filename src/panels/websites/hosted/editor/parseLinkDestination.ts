import { isSafeLinkHref, parseWebsiteUrl } from '../../../../lib/urls.ts'

const COMPLETE_LINK = /^(https?:\/\/[^/]|mailto:.|tel:.|#|\/(?![/\\]))/i

/** Returns the URL for a link that the user has typed, such as "example.com". */
export const parseLinkDestination = (input: string): string | undefined =>
  COMPLETE_LINK.test(input) && isSafeLinkHref(input) ? input : parseWebsiteUrl(input)
