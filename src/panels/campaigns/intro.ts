import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'campaigns',
  what: 'Everything that belongs to one marketing idea: the brief, its pieces and their results.',
  how: 'Start with the brief. Then make the pieces one by one, use them in your ad tools, and import your ad reports.',
  ask: '“Plan a spring campaign for our existing customers.”',
}
