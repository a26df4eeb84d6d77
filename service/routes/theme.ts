import type { World } from '../world.ts'

/** The account's theme as the style sheet that every page of the account reads. */
export default function theme(world: World) {
  const css = () => ''
  world.on(
    'GET /api/account-settings/theme-css',
    () => new Response(css(), { headers: { 'Content-Type': 'text/css; charset=utf-8' } }),
  )
  return { css }
}
