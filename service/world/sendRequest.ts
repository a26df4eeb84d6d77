import type { World } from './world.ts'

/**
 * Sends a request to an instance of the service like the app does, for tests:
 * `await sendRequest(world, 'POST /api/daily-tasks', { title })`.
 */
export async function sendRequest(
  world: World,
  route: string,
  body?: object,
  headers: object = {},
) {
  const [method = 'GET', path = ''] = route.split(' ')
  const request = new Request(`http://local${path}`, {
    method,
    headers: { 'X-CSRF-TOKEN': world.csrfToken, 'Content-Type': 'application/json', ...headers },
    ...(body && { body: JSON.stringify(body) }),
  })
  const answer = await world.answer(request)
  return { status: answer.status, body: (await answer.json()) as Record<string, unknown> }
}
