import { ACCOUNT } from '../../company/company.ts'
import { escapeXml } from '../../company/xml.ts'
import { createRedirect } from '../../http/page.ts'
import type { World } from '../../world/world.ts'
import session from './session.ts'

/**
 * Pages outside of the app, such as "Sign in". Test users are already signed in, so these pages
 * don't ask for a password.
 */
export default function signIn(world: World) {
  world.on('GET /login', () =>
    renderStandalonePage(
      'Sign in',
      `<p>${ACCOUNT.name}</p>${renderContinueAsUserLink(world, '/v2/chat')}`,
    ),
  )
  world.on('GET /logout', () => redirectToLogin())
  world.on('POST /logout', () => redirectToLogin())
  world.on('GET /terms', () =>
    renderStandalonePage(
      'Terms of service',
      '<p>This is a local service with sample data. Feel free to try anything.</p>',
    ),
  )
  world.on('GET /company', () =>
    renderStandalonePage(
      'Company',
      `<p>${ACCOUNT.name}</p><p><a href="/v2/chat">Back to the app</a></p>`,
    ),
  )
  world.on('GET /blog', () =>
    renderStandalonePage(
      'Blog',
      '<p>Service announcements would appear here.</p><a href="/v2/chat">Back</a>',
    ),
  )
  world.on('GET /delete-account', () =>
    renderStandalonePage(
      'Delete your account',
      '<p>Sign in and choose “Delete account” in <a href="/v2/chat?openProfile=1">My Profile</a>.</p>',
    ),
  )
  world.on('GET /privacy-policy', () =>
    renderStandalonePage(
      'Privacy policy',
      '<p>What you enter here is only kept in memory until the service stops.</p>',
    ),
  )
  for (const [address, parameter] of Object.entries(MOVED_PAGES))
    world.on(`GET ${address}`, ({ path }) =>
      createRedirect(`/?${parameter}=${/\d+/.exec(path)?.[0] ?? 1}`),
    )
  for (const address of EXTERNAL_PAGES)
    world.on(`GET ${address}`, () =>
      renderStandalonePage(
        'Not part of the local service',
        '<p>The real service has its own page here.</p><a href="/v2/chat">Back to the app</a>',
      ),
    )
}

/** Old URLs of pages that are panels now, and the URL parameter that opens the panel. */
const MOVED_PAGES = {
  '/admin/subagents/:id/edit': 'editRoutine',
  '/admin/companies/:id/products': 'editCompany',
  '/admin/projects/create': 'openProjectManager',
}

/** Pages that only the real service has: admin pages of hosted sites, and news articles. */
const EXTERNAL_PAGES = ['/site/:id/admin/', '/site/:id/admin/:page', '/news/:id']

/** Renders a link that opens the app without signing in again. */
export function renderContinueAsUserLink(world: World, url: string): string {
  return `<p><a href="${url}">Continue as ${escapeXml(world.use(session).user.name)}</a></p>`
}

const redirectToLogin = () => createRedirect('/login')

export function renderStandalonePage(title: string, body: string): Response {
  const style =
    'body { font: 16px/1.6 system-ui, sans-serif; max-width: 32rem; margin: 20vh auto; padding: 0 1rem; color-scheme: light dark }'
  return new Response(
    `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width">` +
      `<title>${title}</title><style>${style}</style><h1>${title}</h1>${body}</html>`,
    { headers: { 'Content-Type': 'text/html; charset=utf-8' } },
  )
}
