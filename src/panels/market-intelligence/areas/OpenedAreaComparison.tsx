/*
 * Loads one comparison by id and shows its progress, its problems and its ZIP areas. While the
 * comparison is queued or running, it is fetched again every five seconds, and each answer
 * replaces the loaded record. Saving an area updates the saved ZIPs in that same record, so the
 * cards, the filter and the counter follow from one source. Asking for a plan turns the comparison
 * and the area's details into a message for the chat.
 */
import { useState } from 'react'
import { useActionRunner, usePoll, useLoadRecord } from '../../../kit/data/index.ts'
import {
  CheckboxField,
  ErrorNotices,
  Notice,
  ProgressBar,
  RecordOrStatus,
  Section,
  useAnnounceStateChange,
  useToast,
} from '../../../kit/ui/index.ts'
import { BusinessSearchTypeSelect } from '../search/BusinessSearch.tsx'
import {
  isComparisonRunning,
  loadAreaComparison,
  saveOrRemoveArea,
  type AreaComparison,
} from './areas.ts'
import { getAreaSortDescription, getOutreachPlanPrompt } from './areaTexts.ts'
import { ZipAreaCard } from './ZipAreaCard.tsx'

/** Shows a comparison of residential areas, or its progress. */
export function OpenedAreaComparison({ id, onAsk }: { id: number; onAsk: (text: string) => void }) {
  const load = useLoadRecord(['market area', id], (signal) => loadAreaComparison(id, signal))
  // Kept apart from the load state so that a failed check shows a notice above the last known data
  // instead of replacing it.
  const [isPollingFailed, setPollingFailed] = useState(false)
  // This doesn't call `load.reload`, because a failed check of the progress has its own notice.
  usePoll(
    async (signal) => {
      try {
        const comparison = await loadAreaComparison(id, signal)
        // The signal may have been aborted while the answer was on its way. Such an answer must
        // not overwrite newer data.
        if (signal.aborted) return
        // This is also what ends the polling: once the stored status is neither queued nor
        // running, `enabled` becomes false on the next render.
        load.setData(() => comparison)
        // A later successful check removes the warning of an earlier failed one.
        setPollingFailed(false)
      } catch {
        // An aborted request rejects as well, but that is no failure to tell the user about.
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
      <RecordOrStatus loadState={load}>
        {(comparison) => (
          <AreaComparisonResult
            comparison={comparison}
            onAsk={onAsk}
            onSaved={(saved_zips) => load.setData((current) => ({ ...current, saved_zips }))}
          />
        )}
      </RecordOrStatus>
    </>
  )
}

interface AreaComparisonResultProps {
  comparison: AreaComparison
  onAsk: (text: string) => void
  /**
   * Receives the complete list of saved ZIPs from the service, not just the one that changed, and
   * replaces the old list with it.
   */
  onSaved: (zips: string[]) => void
}

/**
 * The progress, the error notice and the results have separate conditions, so a comparison that
 * needs attention still shows the areas it has.
 */
function AreaComparisonResult({ comparison, onAsk, onSaved }: AreaComparisonResultProps) {
  const { id, status, note, input, result, saved_zips: savedZips } = comparison
  // One runner serves all cards. While one area is being saved, the save buttons of the others are
  // disabled too, so two changes to the saved list can't overlap.
  const action = useActionRunner()
  const toast = useToast()
  const [isOnlySaved, setOnlySaved] = useState(false)
  // There is no result until the service delivers one, so an empty list stands in for it here. The
  // messages about missing areas are inside the check for `result` and don't appear early.
  const areas = result?.areas ?? []
  // Filtering keeps the order of the service, which the line "Sorted by" describes. With areas A,
  // B and C, of which C and A are saved, the filter shows A, then C.
  const visibleAreas = isOnlySaved ? areas.filter(({ zip }) => savedZips.includes(zip)) : areas
  const warnings = result?.warnings ?? []
  // The count refers to all compared areas, whatever the filter shows. Without a result there is
  // no such text.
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
      {isComparisonRunning(comparison) && (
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
            Sorted by {getAreaSortDescription(comparison)}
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
              comparisonResult={result}
              isSaved={savedZips.includes(area.zip)}
              isSaving={action.busy}
              onSave={() =>
                void action.run('save', async () =>
                  onSaved(await saveOrRemoveArea(id, area.zip, !savedZips.includes(area.zip))),
                )
              }
              onPlan={(detailedArea) => {
                // `detailedArea` is the card's area plus the place and profile loaded so far, so
                // the message can contain more than `area` does.
                onAsk(getOutreachPlanPrompt(comparison, detailedArea))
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
