const intake = import.meta.env['VITE_INTAKE_EMAIL'] as string | undefined

/**
 * Where customers' mail for an account arrives: `intakeAddress('harbor')` is "mail+harbor@…", and
 * without a slug the plain address. Empty where the deployment has none.
 */
export function intakeAddress(slug?: string | null): string {
  if (!intake || !slug) return intake ?? ''
  return intake.replace('@', () => `+${slug}@`)
}
