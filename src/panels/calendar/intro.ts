import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'calendar',
  what: 'All your calendars in one view, whether you connect them or create them here.',
  how: 'Choose which calendars to show, and click a day or time to add an event. To edit an event from a connected calendar, use that calendar’s app.',
  ask: '“Find an hour with Dana next week and put it on my calendar.”',
}
