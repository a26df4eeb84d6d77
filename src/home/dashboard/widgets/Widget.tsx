/*
 * Shows one work tool on the dashboard, either as a card or as a compact row. Both exported
 * components call the state hook once and pass its whole result down as `widget`, so the sync
 * button, the source select and the records act on the same state. Each checks the connection
 * first and shows records only for a connected tool. The card builds its warning, lines and empty
 * text from the view, while the row reduces the view to one text with an optional link.
 */
import { formatDateTime } from '../../../lib/time.ts'
import { SelectMenu, IconButton, NewTabLink, Row } from '../../../kit/ui/index.ts'
import { useDashboard } from '../../useHome.ts'
import { ModuleCard } from '../modules/ModuleCard.tsx'
import { ModuleRow } from '../modules/ModuleRow.tsx'
import { useModule } from '../modules/useModule.ts'
import { Empty, ModuleLines } from '../modules/lines.tsx'
import { useLinkActionFinder } from '../modules/linkTargets.ts'
import { useWorkToolWidgetState } from './useWorkToolWidgetState.ts'
import {
  getWidgetCardContent,
  getWidgetRowTextAndUrl,
  readWidgetView,
  getLowercaseSourceLabel,
} from './widgetView.ts'

/**
 * Derived from the hook's return value, so a change there surfaces as a type error in the
 * components that use it.
 */
type Widget = ReturnType<typeof useWorkToolWidgetState>

export function WorkToolCard() {
  const widget = useWorkToolWidgetState()
  const { label, isConnected, target } = widget
  return (
    <ModuleCard
      title={label}
      action={isConnected && <SyncButton widget={widget} />}
      buttons={[
        { label: isConnected ? `Open ${label}` : 'Connect in Integrations', target, quiet: true },
      ]}
    >
      <WorkToolCardContent widget={widget} />
    </ModuleCard>
  )
}

/**
 * The checks run from most to least specific. `needs_attention` comes first because a tool in that
 * state may also count as not connected, and the second message would then hide the reason.
 */
function WorkToolCardContent({ widget }: { widget: Widget }) {
  const { label, status, isConnected, view, isLoading } = widget
  if (status === 'needs_attention') return <Empty>This connection needs attention.</Empty>
  if (!isConnected) return <Empty>{`${label} is not connected.`}</Empty>
  // Only a load without any view replaces the content. Once there is a view, its records stay
  // visible during a reload.
  if (!view && isLoading) return <Empty>Loading the selected {label} view…</Empty>
  return <WorkToolRecords widget={widget} />
}

/**
 * `busy` follows the shared loading state and not the click, so loading that started elsewhere
 * shows here too.
 */
const SyncButton = ({ widget: { label, isLoading, sync } }: { widget: Widget }) => (
  <IconButton icon="refresh" label={`Sync ${label} now`} busy={isLoading} onClick={sync} />
)

function WorkToolRecords({ widget }: { widget: Widget }) {
  const now = useDashboard((state) => state.now)
  // Without a view, an empty one is read instead, so that the error of a failed first load can
  // still be shown.
  const { view = readWidgetView({}), error, isLoading } = widget
  const { warning, lines, empty } = getWidgetCardContent(view, error, new Date(now))
  // An error from the state takes precedence over the one that came with the view.
  const problem = error || view.error
  return (
    <>
      {view.synced_at && (
        <p className="qv-module-state">Saved check: {formatDateTime(view.synced_at)}</p>
      )}
      <WorkToolSourceSelect widget={widget} hasCaption />
      {warning && <p className="qv-module-warning">{warning}</p>}
      {problem && (
        <p className="qv-module-error" role="alert">
          {problem}
        </p>
      )}
      {lines.length > 0 && <ModuleLines lines={lines} />}
      {empty && !isLoading && <Empty>{empty}</Empty>}
    </>
  )
}

interface SourceSelectProps {
  widget: Widget
  hasCaption?: boolean
}

/**
 * The card shows the caption. The row hides the label and puts the tool's name in it: with the
 * label "Jira" and the source label "Project", the hidden label is "Jira Project".
 */
function WorkToolSourceSelect({ widget, hasCaption = false }: SourceSelectProps) {
  const { view, label, provider, selectSource, source } = widget
  if (!view || view.sources.length === 0) return null
  const { sources, selected_source: selected, source_label } = view
  const caption = source_label || 'Source'
  const placeholder = `Choose ${hasCaption ? 'a ' : ''}${getLowercaseSourceLabel(view)}`
  // The placeholder is an option only while no source is selected. It is disabled, so the user
  // sees it but can't choose it.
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
  const widget = useWorkToolWidgetState()
  const { icon } = useModule()
  const { label, status, isConnected, view, isLoading, target, saveError } = widget
  // Called before the early return below, because hooks must run in the same order on every
  // render.
  const onOpen = useLinkActionFinder()(target)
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
  // A save error takes the place of this text and its link in the row.
  const { text, url } = getWidgetRowTextAndUrl(view, label, isLoading)
  return (
    <Row className="qv-module-row" startContent={icon} title={label} onOpen={onOpen}>
      <WorkToolSourceSelect widget={widget} />
      <SyncButton widget={widget} />
      {/* Keep the record's link outside the element that opens the tool, so that clicking the link
          doesn't open the tool, too. */}
      <span
        className="qv-widget-record"
        title={view?.synced_at ? `Saved check: ${formatDateTime(view.synced_at)}` : undefined}
      >
        {saveError ? (
          <span className="qv-module-mark" data-tone="error" role="alert">
            {saveError}
          </span>
        ) : url ? (
          <NewTabLink href={url}>{text}</NewTabLink>
        ) : (
          text
        )}
      </span>
    </Row>
  )
}
