import type { Call } from './call.ts'

/** A plain value becomes a JSON answer; `refuse(422, …)` may be thrown from anywhere. */
export type Handler<Name extends string = never> = (call: Call<Name>) => unknown

/** The names in a route: "id" of "PATCH /api/daily-tasks/:id". */
export type NamesIn<Route extends string> = Route extends `${string}/:${infer Name}/${infer Rest}`
  ? Name | NamesIn<`/${Rest}`>
  : Route extends `${string}/:${infer Name}`
    ? Name
    : never

export interface RouteOptions {
  /** One request id stands for several requests, which the handler tells apart by itself. */
  sharesId?: boolean
  /** It changes something though it is a GET, so a link or a picture elsewhere must not be enough. */
  needsToken?: boolean
}

interface Route extends RouteOptions {
  method: string
  parts: string[]
  handler: Handler
}

export function createRouter() {
  const routes: Route[] = []
  const taken = new Set<string>()

  return {
    on<Path extends string>(
      route: Path,
      handler: Handler<NamesIn<Path>>,
      options: RouteOptions = {},
    ) {
      const [method = '', path = ''] = route.split(' ')
      // Names may differ: "/plans/:id" and "/plans/:plan" are the same addresses.
      const address = route.replaceAll(/:[^/]+/g, ':')
      if (taken.has(address)) throw new Error(`The route "${route}" is there already.`)
      taken.add(address)
      routes.push({ method, parts: path.split('/'), handler: handler as Handler, ...options })
    },

    find(method: string, path: string) {
      const parts = path.split('/')
      const route = routes
        .filter((entry) => entry.method === method && fits(entry.parts, parts))
        .toSorted((a, b) => a.parts.filter(isName).length - b.parts.filter(isName).length)
        .at(0)
      return route ? { ...route, params: paramsOf(route.parts, parts) } : null
    },
  }
}

const isName = (part: string) => part.startsWith(':')

function fits(route: string[], path: string[]): boolean {
  return (
    route.length === path.length &&
    route.every((part, index) => (isName(part) ? path[index] !== '' : part === path[index]))
  )
}

function paramsOf(route: string[], path: string[]): Record<string, string> {
  const pairs = route.flatMap((part, index) =>
    isName(part) ? [[part.slice(1), decodeURIComponent(path[index] ?? '')]] : [],
  )
  return Object.fromEntries(pairs)
}
