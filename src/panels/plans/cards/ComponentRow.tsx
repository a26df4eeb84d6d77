import { ChevronRight } from 'lucide-react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Badge, Button, ErrorNotices, NewTabLink, type Tone } from '../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../lib/urls.ts'
import type { Enrichment, PlanComponent, PlanNode } from '../records.ts'
import { useCards } from './context.ts'
import { SupplyChips } from './SupplyChips.tsx'

interface ComponentRowProps {
  node: PlanNode
  component: PlanComponent
}

/** Shows a component of a plan's entry, such as a recipe or booking, on the card of the entry. */
export function ComponentRow({ node, component }: ComponentRowProps) {
  const cards = useCards()
  const action = useActionRunner()
  const { title, type, url, overview, instructions, notes, enrichment } = component
  const state = enrichment?.state || 'ready'
  const canFetch = cards.isEditable && url && ['ready', 'failed', 'blocked'].includes(state)
  const isFetching = action.busy
  return (
    <div className="qv-plan-component">
      <div className="qv-plan-component-row">
        <strong>{title}</strong>
        <small>{(type || 'resource').replaceAll('_', ' ')}</small>
        <EnrichmentBadge enrichment={enrichment} />
        {canFetch && (
          <Button
            tone="quiet"
            size="small"
            busy={isFetching}
            aria-label={`Get the ingredients for ${title}`}
            onClick={() =>
              void action.run('fetch', () =>
                cards.actions.fetchComponentIngredients(node, component),
              )
            }
          >
            {isFetching ? 'fetching…' : state === 'failed' ? 'retry' : 'fetch'}
          </Button>
        )}
      </div>
      <ErrorNotices actionRunner={action} />
      {url && <NewTabLink href={parseWebsiteUrl(url)}>{url}</NewTabLink>}
      {overview && <p>{overview}</p>}
      {instructions && (
        <AnimatedDetails>
          <summary className="qv-plan-fold-words">
            Instructions
            <ChevronRight aria-hidden="true" />
          </summary>
          <p className="qv-plan-body">{instructions}</p>
        </AnimatedDetails>
      )}
      {notes && <p className="qv-plan-body">{notes}</p>}
      <SupplyChips
        title="Supplies"
        supplies={node.supplies.filter(({ component_id }) => component_id === component.id)}
      />
    </div>
  )
}

const STATES: Record<string, { label: string; tone: Tone }> = {
  ready: { label: 'ready to fetch', tone: 'neutral' },
  in_progress: { label: 'fetching…', tone: 'info' },
  succeeded: { label: 'enriched', tone: 'success' },
  failed: { label: 'enrichment failed', tone: 'error' },
  blocked: { label: 'enrichment blocked', tone: 'warning' },
}

/**
 * Shows whether the service has read the web page to which a component, such as a recipe, links.
 */
function EnrichmentBadge({ enrichment }: { enrichment: Enrichment | null }) {
  const state = enrichment?.state
  if (!state || state === 'not_applicable') return null
  const { label, tone } = STATES[state] ?? {
    label: state.replaceAll('_', ' '),
    tone: 'neutral' as const,
  }
  return (
    <Badge tone={tone} title={enrichment.last_error ?? undefined}>
      {label}
    </Badge>
  )
}
