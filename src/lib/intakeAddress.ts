const intake = import.meta.env['VITE_INTAKE_EMAIL'] as string | undefined

/**
 * Returns the email address to which an account's customers can write:
 * `getIntakeEmailAddress('harbor')` is "mail+harbor@…". Without the account's slug, it is the
 * address without "+…". Empty if the service has no such address.
 */
export function getIntakeEmailAddress(accountSlug?: string | null): string {
  if (!intake || !accountSlug) return intake ?? ''
  return intake.replace('@', () => `+${accountSlug}@`)
}
