/** The fixed colors in the service's notifications, and the theme colors that replace them. */
const THEME_COLOR_MAP: readonly (readonly [theme: string, ...fixed: string[]])[] = [
  [
    'var(--qv-accent-tint)',
    'rgba(245, 127, 50, 0.2)',
    'rgba(245,127,50,0.2)',
    'rgba(245, 127, 50, 0.1)',
    'rgba(245,127,50,0.1)',
    'rgba(167, 139, 250, 0.1)',
    'rgba(167,139,250,0.1)',
    'rgba(99, 102, 241, 0.1)',
    'rgba(99,102,241,0.1)',
  ],
  ['var(--qv-status-error-bg)', 'rgba(239, 68, 68, 0.1)', 'rgba(239,68,68,0.1)'],
  [
    'var(--qv-status-success-bg)',
    'rgba(34, 197, 94, 0.1)',
    'rgba(34,197,94,0.1)',
    'rgba(74, 222, 128, 0.1)',
    'rgba(74,222,128,0.1)',
  ],
  [
    'var(--qv-status-warning-bg)',
    'rgba(251, 191, 36, 0.1)',
    'rgba(251,191,36,0.1)',
    'rgba(234,179,8,0.3)',
  ],
  ['var(--qv-border-subtle)', 'rgba(255,255,255,0.1)', 'rgba(255, 255, 255, 0.1)', '#666'],
  ['var(--qv-accent)', '#f57f32', '#a78bfa', '#818cf8'],
  ['var(--qv-status-error)', '#ef4444'],
  ['var(--qv-status-success)', '#22c55e', '#4ade80'],
  ['var(--qv-status-warning)', '#fbbf24', '#eab308'],
  ['var(--qv-text-primary)', '#ffffff', '#e0e0e0'],
  ['var(--qv-text-secondary)', '#c0c0c0'],
  ['var(--qv-text-muted)', '#a0a0a0', '#6b7280', '#999', '#888'],
  ['var(--qv-font-family)', "-apple-system, BlinkMacSystemFont, 'Segoe UI', Roboto, sans-serif"],
]

/**
 * A pattern for each fixed color, with the theme color that replaces it. The lookahead skips longer
 * colors that begin in the same way, such as "#999999" for "#999".
 */
const REPLACEMENTS = THEME_COLOR_MAP.flatMap(([theme, ...fixed]) =>
  fixed.map((value) => {
    const literal = value.replaceAll(/[().]/g, '\\$&')
    return [new RegExp(`${literal}(?![\\da-fA-F])`, 'g'), theme] as const
  }),
)

export const mapThemeColors = (text: string): string =>
  REPLACEMENTS.reduce((result, [fixed, theme]) => result.replace(fixed, theme), text)
