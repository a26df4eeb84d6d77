import { themeCss, type Theme } from '../themeCss.ts'
import type { World } from '../world.ts'

/** The account's theme as the style sheet that every page of the account reads. */
export default function theme(world: World) {
  const chosen: Theme = { preset: 'classic', shape: 'rounded' }
  const css = () => themeCss(chosen)
  world.on(
    'GET /api/account-settings/theme-css',
    () => new Response(css(), { headers: { 'Content-Type': 'text/css; charset=utf-8' } }),
  )
  return { css, choose: (change: Partial<Theme>) => Object.assign(chosen, change) }
}
