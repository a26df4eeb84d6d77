import { createControl, type Control } from './control.ts'
import { createRouter, refuse, type Call, type Handler, type NamesIn } from './router.ts'
import {
  createCollection,
  type Collection,
  type CollectionOptions,
  type Item,
} from './collection.ts'
import { createRealtime } from './realtime.ts'

/** One feature of the service: its routes and its sample data, made anew for every world. */
export interface Feature<Shared = unknown> {
  (world: World): Shared
}

/**
 * A whole service of its own: a browser gets one by its cookie, so tests side by side never see
 * each other's data.
 */
export interface World {
  /**
   * `on('PATCH /api/daily-tasks/:id', ({ params, json }) => …)`. Fixed paths win over `:names`, and
   * of two equal routes the later one, so that a feature can replace one of its regular routes.
   */
  on<Route extends string>(route: Route, handler: Handler<NamesIn<Route>>): void
  /** The regular routes of a list of records: read, add, change, delete. */
  collection<Record extends Item>(
    path: string,
    options: CollectionOptions<Record>,
  ): Collection<Record>
  /** One record without an id, such as a user's settings: read and change. */
  record<Value extends object>(path: string, value: Value): Value
  /** What another feature shares: `world.use(dailyTasks).add({ title })`. */
  use<Shared>(feature: Feature<Shared>): Shared
  /** Ids only grow, over all features. */
  nextId(): number
  /** Sends an event to whoever listens on a realtime channel. */
  publish(channel: string, event: string, data: unknown): void
  /** Answers a request of the app; null when no feature knows the path. */
  answer(request: Request): Promise<Response>
  readonly csrfToken: string
  readonly control: Control
  readonly realtime: ReturnType<typeof createRealtime>
}

export function createWorld(features: Feature[]): World {
  const router = createRouter()
  const control = createControl()
  const realtime = createRealtime()
  const shared = new Map<Feature, unknown>()
  const repeated = new Map<string, Promise<Response>>()
  let lastId = 800

  const world: World = {
    csrfToken: 'local-csrf-token',
    control,
    realtime,
    on: router.on,
    nextId: () => ++lastId,
    publish: realtime.publish,
    collection: (path, options) => createCollection(world, path, options),
    record(path, sample) {
      const value = structuredClone(sample)
      world.on(`GET ${path}`, () => value)
      world.on(`PUT ${path}`, ({ json }) => Object.assign(value, json()))
      return value
    },
    use<Shared>(feature: Feature<Shared>) {
      if (!shared.has(feature)) shared.set(feature, feature(world))
      return shared.get(feature) as Shared
    },
    async answer(request) {
      const call = await router.match(request)
      control.receive(call)
      const staged = await control.staged(call)
      if (staged) return staged
      if (!call.handler) return refuse(404, 'There is nothing at this address.').response
      if (needsToken(call) && request.headers.get('x-csrf-token') !== world.csrfToken)
        return refuse(419, 'CSRF token mismatch.').response
      return once(call, repeated)
    },
  }
  for (const feature of features) world.use(feature)
  return world
}

/** Uploads of the chat carry the token as a form field, the phone app a bearer token. */
function needsToken({ request, fields }: Call): boolean {
  if (request.method === 'GET' || request.method === 'HEAD') return false
  if (request.headers.has('authorization')) return false
  return !fields.some(([name]) => name === '_token')
}

/** A write that is repeated with the same request id gets the first one's answer. */
async function once(call: Call, repeated: Map<string, Promise<Response>>): Promise<Response> {
  const id = call.request.headers.get('x-client-request-id')
  const isStream = call.request.headers.get('accept')?.includes('text/event-stream')
  if (!id || call.request.method === 'GET' || isStream) return call.respond()
  const key = `${call.request.method} ${call.path} ${id}`
  const first = repeated.get(key) ?? call.respond()
  repeated.set(key, first)
  const response = await first
  if (response.status >= 500) repeated.delete(key)
  return response.clone()
}
