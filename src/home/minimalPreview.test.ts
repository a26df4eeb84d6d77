/*
 * Renders the dashboard preview to static markup, without a DOM, and checks its label, shortcuts
 * and icon for both minimal templates.
 */
import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { MinimalDashboardPreview } from './index.ts'

test.each([
  ['none', false],
  ['quick_actions', true],
] as const)(
  'the preview of the dashboard template "%s" has shortcuts: %s',
  (mode, hasShortcuts) => {
    const preview = createElement(MinimalDashboardPreview, { mode, label: 'Plain' })
    const markup = renderToStaticMarkup(preview)
    expect(markup).toContain('aria-label="Plain Dashboard preview"')
    expect(markup.includes('Prompt Library')).toBe(hasShortcuts)
    // Also fails without any icon, because `match` then returns null.
    expect(markup.match(/<svg/g)).toHaveLength(1)
  },
)
