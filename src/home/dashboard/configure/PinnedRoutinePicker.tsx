import { useState } from 'react'
import { Button, CheckboxField } from '../../../kit/ui/index.ts'
import { useHome } from '../../useHome.ts'
import { useDashboardSection } from '../useDashboardSection.ts'
import { getPinnedRoutines, getRoutineOptions } from './choices.ts'
import type { Configuration } from './useDashboardConfiguration.ts'

interface PinnedRoutinesProps {
  configuration: Configuration
  onClose: () => void
}

/** Section for selecting the routines that can be started from the dashboard. */
export function PinnedRoutinePicker({ configuration, onClose }: PinnedRoutinesProps) {
  const { host } = useHome()
  const routines = useDashboardSection('routines')
  const { preferences, choices, showSelectionError } = configuration
  const { values, canChange, change } = choices
  const { max_pinned_routines: maxPinned } = preferences
  const selectedIds = values.pinned_routine_ids
  const openRoutines = host.linkTo('routinesList')
  // Routines that were pinned when the dialog was opened stay in the list if the user unselects
  // them.
  const [initiallyPinned] = useState(() => getPinnedRoutines(routines, selectedIds))
  if (!routines.eligible) return null
  const routineOptions = getRoutineOptions(routines, selectedIds, initiallyPinned)

  const togglePinnedRoutine = (id: number) => {
    if (selectedIds.includes(id))
      change({ pinned_routine_ids: selectedIds.filter((it) => it !== id) })
    else if (selectedIds.length >= maxPinned)
      void showSelectionError(`Pin no more than ${maxPinned} Routines.`)
    else change({ pinned_routine_ids: [...selectedIds, id] })
  }
  return (
    <section aria-label="Pinned Routines">
      <h3>Pinned Routines</h3>
      <p>
        Choose up to {maxPinned} active manual Routines for working Run Now shortcuts. Draft,
        paused, scheduled, and chat-triggered Routines are intentionally excluded.
      </p>
      {routineOptions.map(({ id, name, status }) => (
        <CheckboxField
          key={id}
          label={name}
          help={status}
          assistantFieldName="pinnedRoutine"
          value={selectedIds.includes(id)}
          onChange={() => togglePinnedRoutine(id)}
          aria-disabled={!canChange || undefined}
        />
      ))}
      {routineOptions.length === 0 && (
        <p>
          No active manual Routines are available to pin. Open Routines and set a Routine to{' '}
          <b>Active</b> with a <b>Manual</b> trigger; drafts and automated triggers cannot become
          Dashboard Run Now controls.
        </p>
      )}
      {openRoutines && (
        <Button
          size="small"
          tone="quiet"
          onClick={() => {
            onClose()
            openRoutines()
          }}
        >
          Open Routines
        </Button>
      )}
    </section>
  )
}
