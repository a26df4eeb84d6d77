import type { World } from '../../world/world.ts'

const SERVICE_WORKER = "addEventListener('install', () => skipWaiting())"

/**
 * Endpoints for signals that the app sends in the background: it reports each day on which it is
 * used, and checks every minute whether its session is still valid.
 */
export default function visits(world: World) {
  world.on('POST /api/workspace/visit', () => {})
  world.on('GET /api/heartbeat', () => ({ kick_at: null }))
  world.on(
    'GET /v2/service-worker.js',
    () => new Response(SERVICE_WORKER, { headers: { 'Content-Type': 'text/javascript' } }),
  )
}
