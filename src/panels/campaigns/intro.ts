import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'campaigns',
  what: 'Everything that belongs to one marketing idea: the brief, its pieces and their results.',
  how: 'Start with the brief. Then make the pieces one by one, take them to your advertising tools, and bring in the reports of your ads.',
  ask: '“Plan a spring campaign for our existing customers.”',
}
