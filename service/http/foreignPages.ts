/**
 * Host names from which the app's page can be served. The phone app serves it from the phone
 * itself, as localhost.
 */
const LOCAL_HOSTS = new Set(['localhost', '127.0.0.1', '[::1]'])

/**
 * Returns whether a request comes from another website. Such requests are rejected, because the
 * website could read and change all data.
 */
export const isForeignOrigin = (origin: string | undefined): boolean =>
  origin !== undefined && !(URL.canParse(origin) && LOCAL_HOSTS.has(new URL(origin).hostname))

/**
 * Request headers that pages of other origins are allowed to send. These pages sign in with a token
 * instead of cookies.
 */
const ALLOWED_HEADERS =
  /^(authorization|content-type|x-csrf-token|x-requested-with|x-client-request-id|x-(quorvin|qv)-[\w-]+)$/i

/**
 * Adds CORS headers to a response, so that pages of other origins can read it. The phone app needs
 * this, because its page is served from the phone itself. The sign-in page gets no such headers,
 * because only users open it.
 */
export async function respondWithCorsHeaders(
  request: Request,
  getResponse: () => Promise<Response>,
): Promise<Response> {
  if (!request.headers.has('origin')) return getResponse()
  const asked = request.headers.get('access-control-request-method')
  const response =
    request.method === 'OPTIONS' && asked ? createPreflightResponse(request) : await getResponse()
  if (new URL(request.url).pathname !== '/login')
    response.headers.set('Access-Control-Allow-Origin', '*')
  return response
}

function createPreflightResponse(request: Request): Response {
  const requestedHeaders = request.headers.get('access-control-request-headers') ?? ''
  const allowed = requestedHeaders.split(/,\s*/).filter((name) => ALLOWED_HEADERS.test(name))
  return new Response(null, {
    status: 204,
    headers: {
      'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
      'Access-Control-Allow-Headers': allowed.join(', '),
      'Access-Control-Max-Age': '600',
    },
  })
}
