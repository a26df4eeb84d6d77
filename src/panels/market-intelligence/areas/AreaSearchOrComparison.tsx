import { useState } from 'react'
import { bindFields, useActionRunner, usePoll, useLoadRecord } from '../../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  ErrorNotices,
  HelpTrigger,
  Notice,
  ProgressBar,
  RecordStates,
  Section,
  SelectField,
  TextField,
  Toolbar,
  useAnnounceStateChange,
  useToast,
} from '../../../kit/ui/index.ts'
import { BusinessSearchTypeSelect } from '../search/BusinessSearch.tsx'
import { useMarketState, useMarketPanel } from '../useMarket.ts'
import { ZipAreaCard } from './ZipAreaCard.tsx'
import {
  getAreaSortDescription,
  isComparisonRunning,
  canStartAreaComparison,
  loadAreaComparison,
  getOutreachPlanPrompt,
  saveOrRemoveArea,
  requestAreaComparison,
  type AreaComparison,
} from './areas.ts'

/** Shows the form for comparing residential areas, or the opened comparison. */
export function AreaSearchOrComparison({ onAsk }: { onAsk: (text: string) => void }) {
  const id = useMarketState(({ areaComparisonId }) => areaComparisonId)
  return id === null ? (
    <AreaComparisonForm />
  ) : (
    <MarketAreaComparison key={id} id={id} onAsk={onAsk} />
  )
}

const RADII = [10, 15, 25, 50].map((miles) => ({
  value: miles,
  label: `${miles} miles per location`,
}))

const FOCUSES = [
  { value: 'older_homes', label: 'Older housing · home services' },
  { value: 'households', label: 'Household count · general outreach' },
] as const

function AreaComparisonForm() {
  const market = useMarketPanel()
  const action = useActionRunner()
  const form = useMarketState(({ comparison }) => comparison)
  const startAreaComparison = () =>
    action.run('start', async () => {
      if (!canStartAreaComparison(form))
        throw new Error(
          'Enter your service and one to five cities or ZIPs, separated by semicolons.',
        )
      const stateAtStart = market.store.getState()
      const { id } = await requestAreaComparison(form, await market.waitForCompanyId())
      // Only open the comparison if the user hasn't switched to another view. Otherwise, a notice
      // shows its progress.
      const { view, searchType, resetCount } = market.store.getState()
      const isStillOpen =
        view === stateAtStart.view &&
        searchType === stateAtStart.searchType &&
        resetCount === stateAtStart.resetCount
      if (isStillOpen) market.openAreaComparison(id)
    })
  const field = bindFields(form, market.changeComparisonForm)
  return (
    <>
      <div className="qv-market-search">
        <BusinessSearchTypeSelect />
        <form
          className="qv-market-directory"
          onSubmit={(event) => {
            event.preventDefault()
            void startAreaComparison()
          }}
        >
          <TextField
            label="Your service"
            placeholder="e.g. Roofing, painting, plumbing"
            maxLength={120}
            {...field('service')}
          />
          <TextField
            label="Target location"
            placeholder="City and state, or ZIP"
            maxLength={600}
            help="For a larger region, separate up to five cities or ZIPs with semicolons."
            {...field('target')}
          />
          <div className="qv-field-wide">
            <Section title="Search options" className="qv-section-quiet">
              <div className="qv-market-directory">
                <SelectField label="Search radius" {...field('radius')} options={RADII} />
                <SelectField label="Compare areas by" {...field('focus')} options={FOCUSES} />
              </div>
              <small>
                Up to 20 nearby ZIP areas per comparison. Use cities in Michigan, Washington,
                Oregon, or elsewhere in the U.S. A regional or state name alone is not a full-region
                search.
              </small>
            </Section>
          </div>
          <Toolbar className="qv-field-wide">
            <Button
              type="submit"
              tone="primary"
              icon="search"
              busy={action.busy}
              disabled={!form.service.trim() || !form.target.trim()}
            >
              {action.busy ? 'Starting…' : 'Find residential areas'}
            </Button>
            <HelpTrigger title="How area research works">
              <p>
                <b>Find where your next campaign could fit</b>
              </p>
              <p>
                Compare local housing, choose areas to explore, then plan a small outreach test.
              </p>
              <ol>
                <li>Choose your area</li>
                <li>Compare the facts</li>
                <li>Plan your outreach</li>
              </ol>
              <p>Area research—not homeowner contacts, permits, or people requesting quotes.</p>
            </HelpTrigger>
          </Toolbar>
        </form>
      </div>
      <ErrorNotices actionRunner={action} />
    </>
  )
}

function MarketAreaComparison({ id, onAsk }: { id: number; onAsk: (text: string) => void }) {
  const load = useLoadRecord(['market area', id], (signal) => loadAreaComparison(id, signal))
  const [isPollingFailed, setPollingFailed] = useState(false)
  usePoll(
    async (signal) => {
      try {
        const research = await loadAreaComparison(id, signal)
        if (signal.aborted) return
        load.setData(() => research)
        setPollingFailed(false)
      } catch {
        if (!signal.aborted) setPollingFailed(true)
      }
    },
    { everyMs: 5000, enabled: load.data !== undefined && isComparisonRunning(load.data) },
  )
  return (
    <>
      <div className="qv-market-search">
        <BusinessSearchTypeSelect />
      </div>
      {isPollingFailed && (
        <Notice tone="warning" onDismiss={() => setPollingFailed(false)}>
          Progress could not refresh. Work may still be running. Reopen this comparison from Saved
          lists.
        </Notice>
      )}
      <RecordStates loadState={load}>
        {(research) => (
          <AreaComparisonResult
            research={research}
            onAsk={onAsk}
            onSaved={(saved_zips) => load.setData((current) => ({ ...current, saved_zips }))}
          />
        )}
      </RecordStates>
    </>
  )
}

interface AreaRunViewProps {
  research: AreaComparison
  onAsk: (text: string) => void
  onSaved: (zips: string[]) => void
}

function AreaComparisonResult({ research, onAsk, onSaved }: AreaRunViewProps) {
  const { id, status, note, input, result, saved_zips: savedZips } = research
  const action = useActionRunner()
  const toast = useToast()
  const [isOnlySaved, setOnlySaved] = useState(false)
  const areas = result?.areas ?? []
  const visibleAreas = isOnlySaved ? areas.filter(({ zip }) => savedZips.includes(zip)) : areas
  const warnings = result?.warnings ?? []
  useAnnounceStateChange(status, result && `${areas.length} ZIP areas compared.`)
  return (
    <>
      <div className="qv-market-results-head">
        <p>
          <b>{input.service} · Area comparison</b>
          <br />
          {input.locations.join(' · ')} · {input.radius_miles}-mile search radius
        </p>
        {areas.length > 0 && (
          <CheckboxField
            label={`Only my saved areas (${savedZips.length})`}
            value={isOnlySaved}
            onChange={setOnlySaved}
          />
        )}
      </div>
      {isComparisonRunning(research) && (
        <div className="qv-market-progress" role="status">
          <div>
            <b>Comparing nearby ZIP areas…</b>
            <ProgressBar label="Comparison" value={null} />
            <small>
              You can close this panel. Results save automatically; your MI notification preferences
              apply.
            </small>
          </div>
        </div>
      )}
      {status === 'needs_attention' && <Notice tone="error">{note}</Notice>}
      <ErrorNotices actionRunner={action} />
      {result && (
        <>
          <small>
            {areas.length} ZIP areas compared · Census ACS {result.estimate_period} estimates ·
            Sorted by {getAreaSortDescription(research)}
          </small>
          {warnings.length > 0 && (
            <Section title={`Coverage notes (${warnings.length})`} icon="info">
              <ul>
                {warnings.map((warning) => (
                  <li key={warning}>{warning}</li>
                ))}
              </ul>
            </Section>
          )}
          {visibleAreas.map((area) => (
            <ZipAreaCard
              key={area.zip}
              area={area}
              researchId={id}
              comparison={result}
              isSaved={savedZips.includes(area.zip)}
              isSaving={action.busy}
              onSave={() =>
                void action.run('save', async () =>
                  onSaved(await saveOrRemoveArea(id, area.zip, !savedZips.includes(area.zip))),
                )
              }
              onPlan={(detailedArea) => {
                onAsk(getOutreachPlanPrompt(research, detailedArea))
                toast('Plan request added to chat. Review it and press Send.')
              }}
            />
          ))}
          {isOnlySaved && visibleAreas.length === 0 && (
            <p>No areas saved yet. Turn off this filter and choose Save area.</p>
          )}
          {areas.length === 0 && <p>No usable estimates were returned.</p>}
          <small>Open an area for its map, demographics and mailing-route options.</small>
        </>
      )}
    </>
  )
}
