import { lazyPart } from '../kit/ui/lazyPart.tsx'

/** One potential concern about a building code, which is no finding: `<AdvisoryCard advisory={…} />`. */
export const AdvisoryCard = lazyPart(() => import('./advisories/AdvisoryCard.tsx'), { count: 1 })
