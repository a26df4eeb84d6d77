import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'calendar',
  what: 'All your calendars in one view: the ones you connect and those you keep here.',
  how: 'Choose which calendars to show, and click a day or an hour to add an event. Change events from connected calendars in their own app.',
  ask: '“Find an hour with Dana next week and put it in my calendar.”',
}
