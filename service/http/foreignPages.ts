/** The app's own page comes from this machine, that of the phone app from the phone itself. */
const HERE = new Set(['localhost', '127.0.0.1', '[::1]'])

/** Whether another website's page sends this: it could read all that was typed, and change it. */
export const isFromElsewhere = (origin: string | undefined): boolean =>
  origin !== undefined && !(URL.canParse(origin) && HERE.has(new URL(origin).hostname))

/** What a page of another origin may send. Cookies are not among it: such pages bring a token. */
const ALLOWED_HEADERS =
  /^(authorization|content-type|x-csrf-token|x-requested-with|x-client-request-id|x-(quorvin|qv)-[\w-]+)$/i

/**
 * Lets pages of other origins read the answers: the phone app's page comes from the phone itself. The
 * sign-in page is for people alone.
 */
export async function openToForeignPages(
  request: Request,
  answer: () => Promise<Response>,
): Promise<Response> {
  if (!request.headers.has('origin')) return answer()
  const asked = request.headers.get('access-control-request-method')
  const response = request.method === 'OPTIONS' && asked ? allow(request) : await answer()
  if (new URL(request.url).pathname !== '/login')
    response.headers.set('Access-Control-Allow-Origin', '*')
  return response
}

function allow(request: Request): Response {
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
