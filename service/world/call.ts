/** A request to the local service, as it is passed to the handler of a route. */
export interface Call<Name extends string = never> {
  request: Request
  method: string
  path: string
  /** Named parts of the URL path. For the route "/api/daily-tasks/:id", `params.id` is the id. */
  params: Record<Name, string>
  query: URLSearchParams
  /** The fields of a form, in the order in which they were sent. */
  form: FormData
  /** Returns the files of a form field, for example `files('receipts[]')`. */
  files(field: string): File[]
  /** The parsed body of the request: JSON, text, or the fields of a form. */
  body: unknown
  json<Body = Record<string, unknown>>(): Partial<Body>
}

export async function parseRequest(request: Request): Promise<Call> {
  const url = new URL(request.url)
  const { body, form = new FormData() } = await parseRequestBody(request)
  return {
    request,
    method: request.method === 'HEAD' ? 'GET' : request.method,
    path: url.pathname,
    params: {},
    query: url.searchParams,
    form,
    files: (field) => form.getAll(field).filter((value) => value instanceof File),
    body,
    json: <Body>() => (typeof body === 'object' ? (body ?? {}) : {}) as Partial<Body>,
  }
}

async function parseRequestBody(request: Request): Promise<{ body: unknown; form?: FormData }> {
  const type = request.headers.get('content-type') ?? ''
  if (/multipart|urlencoded/.test(type)) {
    const form = await request.formData()
    return { body: Object.fromEntries(form), form }
  }
  const text = request.body ? await request.text() : ''
  if (!type.includes('json')) return { body: text || null }
  try {
    return { body: JSON.parse(text) }
  } catch {
    return { body: null }
  }
}
