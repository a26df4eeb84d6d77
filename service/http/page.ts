import session from '../features/app/session.ts'
import accountSettings from '../features/settings/account.ts'
import type { World } from '../world/world.ts'

/**
 * Renders the HTML page of the app. Like in the real service, a script with the session data comes
 * before the scripts of the app.
 */
export function renderAppPage(world: World, template: string): Response {
  const currentSession = world.use(session)
  const head = [
    `<meta name="csrf-token" content="${world.csrfToken}">`,
    `<style id="qv-theme">${world.use(accountSettings).getThemeCss()}</style>`,
    `<script>window.Quorvin = ${toScriptSafeJson(currentSession)}</script>`,
  ]
  const html = template.replace('<!-- session -->', () => head.join('\n    '))
  return new Response(html, {
    headers: { 'Content-Type': 'text/html; charset=utf-8', 'Cache-Control': 'private, no-cache' },
  })
}

/**
 * Converts a value to JSON for a script element. "<" is escaped, so that no text can end the
 * element.
 */
const toScriptSafeJson = (value: unknown) => JSON.stringify(value).replaceAll('<', '\\u003c')

export const createRedirect = (Location: string) =>
  new Response(null, { status: 302, headers: { Location } })
