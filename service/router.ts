/** What a handler gets to know about a request. */
export interface Call<Name extends string = never> {
  request: Request
  method: string
  path: string
  /** The named parts of the path: `:id` is `params.id`. */
  params: Record<Name, string>
  query: URLSearchParams
  /** The parsed body, for the log: JSON, or the fields of a form. */
  body: unknown
  /** The fields of a form in the order in which they were sent. */
  fields: [name: string, value: string | File][]
  json<Body = Record<string, unknown>>(): Body
  handler: Handler | null
  respond(): Promise<Response>
}

/** A plain value becomes a JSON answer; `refuse(422, …)` may be thrown from anywhere. */
export type Handler<Name extends string = never> = (call: Call<Name>) => unknown

/** The names in a route: "id" of "PATCH /api/daily-tasks/:id". */
export type NamesIn<Route extends string> = Route extends `${string}/:${infer Name}/${infer Rest}`
  ? Name | NamesIn<`/${Rest}`>
  : Route extends `${string}/:${infer Name}`
    ? Name
    : never

export class Refusal extends Error {
  constructor(readonly response: Response) {
    super(`refused with ${response.status}`)
  }
}

/** `refuse(422, { errors: { title: ['Give it a title.'] } })` or, for one sentence, `refuse(404, '…')`. */
export function refuse(status: number, body: string | object): Refusal {
  return new Refusal(Response.json(typeof body === 'string' ? { error: body } : body, { status }))
}

interface Route {
  method: string
  parts: string[]
  handler: Handler
}

export function createRouter() {
  const routes: Route[] = []

  return {
    on<Route extends string>(route: Route, handler: Handler<NamesIn<Route>>) {
      const [method = '', path = ''] = route.split(' ')
      routes.unshift({ method, parts: path.split('/'), handler: handler as Handler })
    },

    async match(request: Request): Promise<Call> {
      const url = new URL(request.url)
      const method = request.method === 'HEAD' ? 'GET' : request.method
      const parts = url.pathname.split('/')
      const fitting = routes.filter((route) => route.method === method && fits(route.parts, parts))
      const route = fitting.toSorted((a, b) => names(a.parts) - names(b.parts)).at(0)
      const { body, fields } = await readBody(request)
      const call: Call = {
        request,
        method,
        path: url.pathname,
        params: route ? readParams(route.parts, parts) : {},
        query: url.searchParams,
        body,
        fields,
        json: <Body>() => (body ?? {}) as Body,
        handler: route?.handler ?? null,
        respond: () => respond(call),
      }
      return call
    },
  }
}

async function respond(call: Call): Promise<Response> {
  try {
    const answer = await call.handler?.(call)
    return answer instanceof Response ? answer : Response.json(answer ?? { success: true })
  } catch (error) {
    if (error instanceof Refusal) return error.response
    console.error(`[service] ${call.method} ${call.path}`, error)
    return refuse(500, 'The local service failed on this request.').response
  }
}

async function readBody(request: Request): Promise<Pick<Call, 'body' | 'fields'>> {
  const type = request.headers.get('content-type') ?? ''
  if (/multipart|urlencoded/.test(type)) {
    const fields = [...(await request.formData())] as Call['fields']
    return { body: Object.fromEntries(fields), fields }
  }
  const text = request.body ? await request.text() : ''
  if (!type.includes('json')) return { body: text || null, fields: [] }
  try {
    return { body: JSON.parse(text), fields: [] }
  } catch {
    return { body: null, fields: [] }
  }
}

const isName = (part: string) => part.startsWith(':')
const names = (parts: string[]) => parts.filter(isName).length

function fits(route: string[], path: string[]): boolean {
  return (
    route.length === path.length &&
    route.every((part, index) => (isName(part) ? path[index] !== '' : part === path[index]))
  )
}

function readParams(route: string[], path: string[]): Record<string, string> {
  const pairs = route.flatMap((part, index) =>
    isName(part) ? [[part.slice(1), decodeURIComponent(path[index] ?? '')]] : [],
  )
  return Object.fromEntries(pairs)
}
