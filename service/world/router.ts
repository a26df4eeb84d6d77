import type { Call } from './call.ts'
import type { Repeats } from './repeats.ts'

/** A plain value becomes a JSON answer; `refuse(422, …)` may be thrown from anywhere. */
export type Handler<Name extends string = never> = (call: Call<Name>) => unknown

/** The names in a route: "id" of "PATCH /api/daily-tasks/:id". */
export type NamesIn<Route extends string> = Route extends `${string}/:${infer Name}/${infer Rest}`
  ? Name | NamesIn<`/${Rest}`>
  : Route extends `${string}/:${infer Name}`
    ? Name
    : never

export interface RouteOptions {
  /** How a repeated request is known: by its id and body, unless told otherwise. */
  repeats?: Repeats
}

interface Route {
  method: string
  parts: string[]
  handler: Handler
  repeats: Repeats
}

export function createRouter() {
  const routes: Route[] = []

  return {
    on<Path extends string>(
      route: Path,
      handler: Handler<NamesIn<Path>>,
      { repeats = 'same' }: RouteOptions = {},
    ) {
      const [method = '', path = ''] = route.split(' ')
      routes.unshift({ method, parts: path.split('/'), handler: handler as Handler, repeats })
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
