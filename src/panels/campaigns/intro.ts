/*
 * Provides the general introduction to the Campaigns tool, which the guide of the 'all' view
 * embeds below its steps.
 */
import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'campaigns',
  what: 'Everything for one marketing idea in one place: the brief, the assets, and the results.',
  how: 'Start with the brief. Then create your assets one by one, use them in your ad tools, and import your ad reports.',
  ask: '“Plan a spring campaign for our existing customers.”',
}
