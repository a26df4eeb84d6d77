import type { World } from '../world/world.ts'
import { think } from './assistant.ts'

/** Tells the assistant something and reads its answer, for tests: `say(world, 'open my tasks')`. */
export const say = (world: World, text: string, threadId = 1): string =>
  think({
    world,
    text,
    threadId,
    navigationToken: '',
    quickAction: '',
    files: [],
    missingFiles: [],
  }).text
