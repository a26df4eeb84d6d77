import { lazyPart } from '../kit/ui/lazyPart.tsx'

/**
 * A potential concern about a building code, which doesn't count as a finding:
 * `<AdvisoryCard advisory={…} />`.
 */
export const AdvisoryCard = lazyPart(() => import('./advisories/AdvisoryCard.tsx'), { count: 1 })
