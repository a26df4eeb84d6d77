/** Determines whether the header and the footer of the conversation have their own background. */
export type ChromeBars = 'solid' | 'header_only' | 'footer_only' | 'hidden'

/**
 * Without a mode, both bars count as solid. For example, "footer_only" gives header false and
 * footer true.
 */
export const chromeBarsFlags = (mode: string | null | undefined) => ({
  header: ['solid', 'header_only'].includes(mode || 'solid'),
  footer: ['solid', 'footer_only'].includes(mode || 'solid'),
})

/**
 * Reverses chromeBarsFlags: false and true give "footer_only" again.
 */
export function chromeBarsFromFlags(header: boolean, footer: boolean): ChromeBars {
  if (header) return footer ? 'solid' : 'header_only'
  return footer ? 'footer_only' : 'hidden'
}

/**
 * "solid" has no entry because chromeBarsLabel falls back to its text.
 */
const LABELS: Readonly<Record<string, string>> = {
  header_only: 'header only',
  footer_only: 'footer only',
  hidden: 'bars hidden',
}

export const chromeBarsLabel = (mode: string | null | undefined): string =>
  LABELS[mode ?? ''] ?? 'header + footer'
