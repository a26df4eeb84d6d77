import { lazySection } from '../kit/ui/lazySection.tsx'

/**
 * A potential concern about a building code, which doesn't count as a finding:
 * `<AdvisoryCard advisory={…} />`.
 */
export const AdvisoryCard = lazySection(() => import('./advisories/AdvisoryCard.tsx'), { count: 1 })
