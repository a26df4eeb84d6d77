import { Badge, Button } from '../../../kit/ui/index.ts'
import type { DeepDive } from '../records.ts'
import { adText, factsIn } from './dives.ts'

interface DiveSummaryProps {
  dive: DeepDive
  onOpen: () => void
}

/** The close look at a business in a few lines. */
export function DiveSummary({ dive, onOpen }: DiveSummaryProps) {
  const { articles, rankings, technologies } = factsIn(dive)
  const facts = [
    dive.indexed_pages && `${dive.indexed_pages} indexed pages`,
    typeof articles === 'number' && `${articles} on-site articles found`,
    rankings.length > 0 && `${rankings.length} keywords ranking`,
    adText(dive, 'sampled searches'),
  ]
  return (
    <section className="qv-market-dive">
      <h4>Deep Dive</h4>
      <p>{facts.filter(Boolean).join(' · ')}</p>
      <div className="qv-market-tags">
        {technologies.map((name) => (
          <Badge key={name}>{name}</Badge>
        ))}
        <Rankings rankings={rankings} />
      </div>
      <Button tone="quiet" size="small" onClick={onOpen}>
        View full deep dive report →
      </Button>
    </section>
  )
}

export const Rankings = ({ rankings }: { rankings: ReturnType<typeof factsIn>['rankings'] }) =>
  rankings.map(({ keyword, position }) => (
    <Badge key={`${keyword} ${position}`} tone="info">
      “{keyword}” #{position}
    </Badge>
  ))
