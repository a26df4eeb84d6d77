/** The app's own page is served from this machine, that of the phone app from the phone itself. */
const LOCAL_HOSTS = new Set(['localhost', '127.0.0.1', '[::1]'])

/** Returns whether a request comes from another website, which could read and change all data. */
export const isForeignOrigin = (origin: string | undefined): boolean =>
  origin !== undefined && !(URL.canParse(origin) && LOCAL_HOSTS.has(new URL(origin).hostname))

/** Headers that pages of other origins can send. Such pages use a token, not cookies. */
const ALLOWED_HEADERS =
  /^(authorization|content-type|x-csrf-token|x-requested-with|x-client-request-id|x-(quorvin|qv)-[\w-]+)$/i

/**
 * Allows pages of other origins to read the responses, because the page of the phone app is served
 * from the phone itself. The sign-in page is excluded, because only users open it.
 */
export async function openToForeignPages(
  request: Request,
  answer: () => Promise<Response>,
): Promise<Response> {
  if (!request.headers.has('origin')) return answer()
  const asked = request.headers.get('access-control-request-method')
  const response =
    request.method === 'OPTIONS' && asked ? createPreflightResponse(request) : await answer()
  if (new URL(request.url).pathname !== '/login')
    response.headers.set('Access-Control-Allow-Origin', '*')
  return response
}

function createPreflightResponse(request: Request): Response {
  const wanted = request.headers.get('access-control-request-headers') ?? ''
  const allowed = wanted.split(/,\s*/).filter((name) => ALLOWED_HEADERS.test(name))
  return new Response(null, {
    status: 204,
    headers: {
      'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
      'Access-Control-Allow-Headers': allowed.join(', '),
      'Access-Control-Max-Age': '600',
    },
  })
}
