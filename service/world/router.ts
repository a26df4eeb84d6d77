import type { Call } from './call.ts'

/**
 * Function that handles the requests to a route. The returned value is sent as JSON. To respond
 * with an error, throw `refuse(422, …)`.
 */
export type Handler<Name extends string = never> = (call: Call<Name>) => unknown

/** Names of the parameters in a route, for example "id" in "PATCH /api/daily-tasks/:id". */
export type NamesIn<Route extends string> = Route extends `${string}/:${infer Name}/${infer Rest}`
  ? Name | NamesIn<`/${Rest}`>
  : Route extends `${string}/:${infer Name}`
    ? Name
    : never

export interface RouteOptions {
  /**
   * Whether different requests may have the same request ID. The handler then has to detect
   * repeated requests.
   */
  sharesId?: boolean
  /**
   * Requires the CSRF token for a GET request that changes something. Otherwise, a link or image on
   * another website could trigger it.
   */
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
      // Parameter names don't matter: "/plans/:id" and "/plans/:plan" are the same route.
      const address = route.replaceAll(/:[^/]+/g, ':')
      if (taken.has(address)) throw new Error(`The route "${route}" is there already.`)
      taken.add(address)
      routes.push({ method, parts: path.split('/'), handler: handler as Handler, ...options })
    },

    find(method: string, path: string) {
      const parts = path.split('/')
      const route = routes
        .filter((entry) => entry.method === method && matchesRoute(entry.parts, parts))
        .toSorted(
          (a, b) => a.parts.filter(isPathParameter).length - b.parts.filter(isPathParameter).length,
        )
        .at(0)
      return route ? { ...route, params: getPathParams(route.parts, parts) } : null
    },
  }
}

const isPathParameter = (part: string) => part.startsWith(':')

function matchesRoute(route: string[], path: string[]): boolean {
  return (
    route.length === path.length &&
    route.every((part, index) =>
      isPathParameter(part) ? path[index] !== '' : part === path[index],
    )
  )
}

function getPathParams(route: string[], path: string[]): Record<string, string> {
  const pairs = route.flatMap((part, index) =>
    isPathParameter(part) ? [[part.slice(1), decodeURIComponent(path[index] ?? '')]] : [],
  )
  return Object.fromEntries(pairs)
}
