import type { HintContent } from '../../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'company-manager',
  what: 'The companies you work with or manage, each with its own profile.',
  how: 'Search or filter the list, then open a company to view or update its profile.',
  ask: '“Add Milton Bakery as a client company.”',
}
