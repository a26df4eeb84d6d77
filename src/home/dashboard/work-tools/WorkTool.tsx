/*
 * Renders a connected tool as a card or a compact row from the state that `useWorkTool` returns.
 * Choosing a source calls `selectSource`, which saves it and then reloads the view from the tool;
 * the new view flows back through the hook into the select and the records. The card and the row
 * each call the hook themselves, so a pending choice or a save error in one doesn't appear in the
 * other. The texts for both come from `workToolView.ts`.
 */
import { formatDateTime } from '../../../lib/time.ts'
import { SelectMenu, IconButton, NewTabLink, Row } from '../../../kit/ui/index.ts'
import { useDashboard } from '../../useHome.ts'
import { ModuleCard } from '../modules/ModuleCard.tsx'
import { ModuleRow } from '../modules/ModuleRow.tsx'
import { useModule } from '../modules/useModule.ts'
import { ModuleNote, ModuleLines } from '../modules/moduleParts.tsx'
import { useLinkActionFinder } from '../modules/linkTargets.ts'
import { useWorkTool } from './useWorkTool.ts'
import {
  getWorkToolCardContent,
  getWorkToolRowTextAndUrl,
  readWorkToolView,
  getLowercaseSourceLabel,
} from './workToolView.ts'

type WorkTool = ReturnType<typeof useWorkTool>

export function WorkToolCard() {
  const workTool = useWorkTool()
  const { label, isConnected, target } = workTool
  return (
    <ModuleCard
      title={label}
      action={isConnected && <SyncButton workTool={workTool} />}
      buttons={[
        { label: isConnected ? `Open ${label}` : 'Connect in Integrations', target, quiet: true },
      ]}
    >
      <WorkToolCardContent workTool={workTool} />
    </ModuleCard>
  )
}

/**
 * `isConnected` is true only for the status `connected`, so `needs_attention` has to be checked
 * before it. Otherwise, such a tool would be reported as not connected.
 */
function WorkToolCardContent({ workTool }: { workTool: WorkTool }) {
  const { label, status, isConnected, view, isLoading } = workTool
  if (status === 'needs_attention') return <ModuleNote>This connection needs attention.</ModuleNote>
  if (!isConnected) return <ModuleNote>{`${label} is not connected.`}</ModuleNote>
  if (!view && isLoading) return <ModuleNote>Loading the selected {label} view…</ModuleNote>
  return <WorkToolRecords workTool={workTool} />
}

/**
 * Also busy while a selected source is being saved, because `isLoading` covers both loading and
 * saving. A sync clears an earlier save error before it reloads.
 */
const SyncButton = ({ workTool: { label, isLoading, sync } }: { workTool: WorkTool }) => (
  <IconButton icon="refresh" label={`Sync ${label} now`} busy={isLoading} onClick={sync} />
)

function WorkToolRecords({ workTool }: { workTool: WorkTool }) {
  const now = useDashboard((state) => state.now)
  // The view is undefined if the first load fails. The empty view then lets the load error appear
  // in place of records.
  const { view = readWorkToolView({}), saveError, loadError, isLoading } = workTool
  // A save error hides a load error, and either one hides the error in the view. Either one also
  // suppresses the empty text, so a failure isn't presented as a lack of records.
  const { error, warning, lines, empty } = getWorkToolCardContent(
    view,
    saveError ?? loadError,
    new Date(now),
  )
  return (
    <>
      {view.synced_at && (
        <p className="qv-module-state">Saved check: {formatDateTime(view.synced_at)}</p>
      )}
      <WorkToolSourceSelect workTool={workTool} hasCaption />
      {warning && <p className="qv-module-warning">{warning}</p>}
      {error && (
        <p className="qv-module-error" role="alert">
          {error}
        </p>
      )}
      {lines.length > 0 && <ModuleLines lines={lines} />}
      {empty && !isLoading && <ModuleNote>{empty}</ModuleNote>}
    </>
  )
}

interface SourceSelectProps {
  workTool: WorkTool
  hasCaption?: boolean
}

/**
 * With the tool "Jira" and the source label "Project", the card shows the caption "Project" and
 * the placeholder "Choose a project". The row has the hidden label "Jira Project" and the
 * placeholder "Choose project". Without a source label, both fall back to "Source" and "source".
 */
function WorkToolSourceSelect({ workTool, hasCaption = false }: SourceSelectProps) {
  const { view, label, provider, selectSource, source } = workTool
  if (!view || view.sources.length === 0) return null
  const { sources, selected_source: selected, source_label } = view
  const caption = source_label || 'Source'
  const placeholder = `Choose ${hasCaption ? 'a ' : ''}${getLowercaseSourceLabel(view)}`
  // `source` is the pending choice, then the saved one, then an empty string. The empty string
  // matches the placeholder, which is therefore offered only while the view has no selected
  // source.
  return (
    <SelectMenu
      className="qv-widget-source"
      label={hasCaption ? caption : `${label} ${caption}`}
      hideLabel={!hasCaption}
      assistantFieldName={`${provider}Source`}
      value={source}
      onChange={selectSource}
      options={[
        ...(selected ? [] : [{ value: '', label: placeholder, disabled: true }]),
        ...sources.map(({ key, label: name }) => ({ value: key, label: name })),
      ]}
    />
  )
}

export function WorkToolRow() {
  const workTool = useWorkTool()
  const { icon } = useModule()
  const { label, status, isConnected, view, isLoading, target, saveError } = workTool
  // This hook has to run before the early return, so that the order of hooks stays the same when
  // the connection changes.
  const findAction = useLinkActionFinder()
  if (!isConnected) {
    const needsAttention = status === 'needs_attention'
    return (
      <ModuleRow
        label={label}
        detail={needsAttention ? 'Connection needs attention' : 'Not connected'}
        urgent={needsAttention}
        target={target}
      />
    )
  }
  // The text covers loading, a missing view and an unavailable source as well. Only an actual
  // record comes with a URL, and if that is empty, the text is shown without a link.
  const { text, url } = getWorkToolRowTextAndUrl(view, label, isLoading)
  return (
    <Row className="qv-module-row" startContent={icon} title={label} onOpen={findAction(target)}>
      <WorkToolSourceSelect workTool={workTool} />
      <SyncButton workTool={workTool} />
      {/* Keep the record's link outside the element that opens the tool, so that clicking the link
          doesn't open the tool, too. */}
      <span
        className="qv-widget-record"
        title={view?.synced_at ? `Saved check: ${formatDateTime(view.synced_at)}` : undefined}
      >
        {saveError && (
          <span className="qv-module-mark" data-tone="error" role="alert">
            {saveError}
          </span>
        )}
        {!saveError && (url ? <NewTabLink href={url}>{text}</NewTabLink> : text)}
      </span>
    </Row>
  )
}
