import { httpsUrlOrNull } from '../../../lib/urls.ts'
import type { LinkTarget } from '../modules/linkTargets.ts'
import type { EmailCheckRun } from '../records.ts'

/** The inbox panel with Quorvin's summaries, not the user's own email app. */
export const EMAIL_INBOX: LinkTarget = { panel: 'emailInbox' }

/** Opens the inbox panel with the emails of one check or search. */
export const getInboxRunTarget = ({ uuid }: EmailCheckRun): LinkTarget => ({
  panel: 'emailInbox',
  extra: uuid,
})

const WEBMAIL_HOSTS: readonly string[] = [
  'mail.google.com',
  'outlook.office.com',
  'outlook.office365.com',
  'outlook.live.com',
]

/**
 * Returns the URL of an email in the provider's web app. Undefined if it isn't HTTPS or the
 * provider is unknown.
 */
export function getUrlIfKnownWebmail(url: string): string | undefined {
  const safeUrl = httpsUrlOrNull(url)
  const isKnown = safeUrl !== null && WEBMAIL_HOSTS.includes(new URL(safeUrl).host)
  return isKnown ? safeUrl : undefined
}
