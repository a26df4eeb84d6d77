const intake = import.meta.env['VITE_INTAKE_EMAIL'] as string | undefined

/**
 * Returns the address for customers' mail to an account: `getIntakeEmailAddress('harbor')` is
 * "mail+harbor@…". Without a slug, it is the plain address. Empty if the deployment has none.
 */
export function getIntakeEmailAddress(slug?: string | null): string {
  if (!intake || !slug) return intake ?? ''
  return intake.replace('@', () => `+${slug}@`)
}
