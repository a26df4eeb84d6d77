import { dropStrayClicks, keepFocus } from '../../../kit/ui/index.ts'
import type { Step } from '../steps.ts'

/** Each press hits what it was meant for, and leaves the focus somewhere. */
export const followPresses: Step = () => [dropStrayClicks(), keepFocus()]
