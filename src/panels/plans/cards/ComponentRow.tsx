import { ChevronRight } from 'lucide-react'
import { useActionRunner } from '../../../kit/data/index.ts'
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Badge, Button, ErrorNotices, NewTabLink, type Tone } from '../../../kit/ui/index.ts'
import { parseWebsiteUrl } from '../../../lib/urls.ts'
import type { Enrichment, PlanComponent } from '../componentRecords.ts'
import type { PlanNode } from '../treeRecords.ts'
import { useCardContext } from './context.ts'
import { SupplyChips } from './SupplyChips.tsx'

interface ComponentRowProps {
  node: PlanNode
  component: PlanComponent
}

/** Shows a component of a plan's entry, such as a recipe or booking, on the card of the entry. */
export function ComponentRow({ node, component }: ComponentRowProps) {
  const { isEditable, actions } = useCardContext()
  const action = useActionRunner()
  const { title, type, url, overview, instructions, notes, enrichment } = component
  // "Enrichment" is the service's name for fetching ingredients from the URL of a component.
  // Without a state, nothing was fetched yet.
  const fetchState = enrichment?.state || 'ready'
  const canFetch = isEditable && url && ['ready', 'failed', 'blocked'].includes(fetchState)
  const fetchIngredients = () =>
    action.run('fetch', () => actions.fetchComponentIngredients(node, component))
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
            busy={action.busy}
            aria-label={`Get the ingredients for ${title}`}
            onClick={() => void fetchIngredients()}
          >
            {action.busy ? 'fetching…' : fetchState === 'failed' ? 'retry' : 'fetch'}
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

const FETCH_STATES: Record<string, { label: string; tone: Tone }> = {
  ready: { label: 'ready to fetch', tone: 'neutral' },
  in_progress: { label: 'fetching…', tone: 'info' },
  succeeded: { label: 'enriched', tone: 'success' },
  failed: { label: 'enrichment failed', tone: 'error' },
  blocked: { label: 'enrichment blocked', tone: 'warning' },
}

/** Shows whether the service has fetched the ingredients from the URL of a component. */
function EnrichmentBadge({ enrichment }: { enrichment: Enrichment | null }) {
  const state = enrichment?.state
  if (!state || state === 'not_applicable') return null
  const { label, tone } = FETCH_STATES[state] ?? {
    label: state.replaceAll('_', ' '),
    tone: 'neutral' as const,
  }
  return (
    <Badge tone={tone} title={enrichment.last_error ?? undefined}>
      {label}
    </Badge>
  )
}
