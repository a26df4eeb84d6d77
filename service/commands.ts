/*
 * Maps command names to functions that read or change one world. `input` is typed `never` so that
 * handlers with different inputs fit one record; the caller has to send the shape that the handler
 * names.
 */
import type { Bootstrap } from '../src/lib/session.ts'
import type { Staging } from './control.ts'
import session from './routes/session.ts'
import theme from './routes/theme.ts'
import type { Theme } from './themeCss.ts'
import type { World } from './world.ts'

/** What tests can tell a world from outside: each is a method of `service` in `e2e/app.ts`. */
export const COMMANDS: Record<string, (world: World, input: never) => unknown> = {
  log: ({ control }) => control.log,
  stage: ({ control }, staging: Staging) => control.stage(staging),
  release: ({ control }, hold: string) => control.release(hold),
  clear: ({ control }) => control.clear(),
  'finish-jobs': ({ jobs }) => jobs.finishAll(),
  theme: (world, change: Partial<Theme>) => world.use(theme).choose(change),
  // Changes the session object in place, so fields missing from `facts` keep their values.
  session: (world, facts: Partial<Bootstrap>) => Object.assign(world.use(session), facts),
  publish: (world, [channel, event, data]: [string, string, unknown]) =>
    world.publish(channel, event, data),
}
