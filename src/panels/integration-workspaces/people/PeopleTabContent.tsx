import { useLoad, type Loaded } from '../../../kit/data/index.ts'
import { Button, useToast } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { AutoUpdateSettings, type SettingsTexts } from '../workspace/AutoUpdateSettings.tsx'
import type { Snapshot, WorkspaceRecord } from '../workspace/records.ts'
import { SavedActivity } from '../workspace/SavedActivity.tsx'
import { getPeopleViewLabel, loadHistory, saveSettings, type PeopleData } from './people.ts'
import { PeopleList } from './PeopleList.tsx'
import { PeopleOverview } from './PeopleOverview.tsx'
import type { PeopleTabs } from './usePeopleTabs.ts'

interface PeopleTabContentProps {
  tabs: PeopleTabs
  dataLoad: Loaded<PeopleData>
  websiteUrl: string | null | undefined
  isUpdating: boolean
  /** Refreshes the open list, or all lists if another tab is open. */
  onRefresh: () => void
  onAsk: (text: string) => void
  /** Asks the assistant about the last opened list, or about one of its records. */
  onAskAboutRecords: (request: string, record?: WorkspaceRecord) => void
  onSetup: () => void
}

/** Content of the open tab: the overview, a list, the recent activity, or the settings. */
export function PeopleTabContent(props: PeopleTabContentProps) {
  const { tabs, dataLoad, websiteUrl, isUpdating, onRefresh } = props
  const { onAsk, onAskAboutRecords, onSetup } = props
  const { tab, lastOpenedList } = tabs
  const { isConnected = false, viewIds = [], snapshots = {}, revision } = dataLoad.data ?? {}

  if (tab === 'settings')
    return <PeopleSettings dataLoad={dataLoad} onSetup={onSetup} onClose={tabs.closeSettings} />
  if (!isConnected) return null
  if (tab === 'overview')
    return (
      <PeopleOverview
        viewIds={viewIds}
        snapshots={snapshots}
        isUpdating={isUpdating}
        onRefresh={onRefresh}
        onOpen={tabs.openTab}
        onAsk={onAsk}
      />
    )
  if (tab === 'history')
    return (
      <PeopleChangeHistory
        // Reload the activity when the user loses access to a view, because entries about that view
        // must disappear.
        reloadKeys={[revision, Object.values(snapshots).some(isAccessDenied)]}
      />
    )
  // The user may have lost access to the list.
  if (!viewIds.includes(tab)) return null
  return (
    <PeopleList
      // Remount the list when it is opened in another way, so that its filters are reset.
      key={JSON.stringify(lastOpenedList)}
      viewId={tab}
      initialStatus={lastOpenedList.initialStatus}
      recordIdToReveal={lastOpenedList.recordIdToReveal}
      expandedRecordId={tabs.expandedRecordId}
      onExpand={tabs.setExpandedRecordId}
      snapshot={snapshots[tab]}
      isUpdating={isUpdating}
      websiteUrl={websiteUrl}
      onRefresh={onRefresh}
      onAsk={onAskAboutRecords}
    />
  )
}

const isAccessDenied = ({ error_code: code }: Snapshot) => code === 'provider_access_denied'

function PeopleChangeHistory({ reloadKeys }: { reloadKeys: unknown[] }) {
  const history = useLoad(['people history', ...reloadKeys], (signal) => loadHistory(signal))
  return (
    <SavedActivity
      load={history}
      getTitle={({ scope: viewId, summary }) =>
        `${getPeopleViewLabel(viewId)} · ${formatCountWithNoun(summary.records.length, 'change')}`
      }
      getNote={({ status }) => status || 'Updated'}
    />
  )
}

interface PeopleSettingsProps {
  dataLoad: Loaded<PeopleData>
  onSetup: () => void
  onClose: () => void
}

function PeopleSettings({ dataLoad, onSetup, onClose }: PeopleSettingsProps) {
  const { viewIds = [], snapshots = {} } = dataLoad.data ?? {}
  const toast = useToast()
  // Each snapshot contains the settings, which apply to all views.
  const settings = snapshots['people']?.settings
  if (!settings) return <Button onClick={onSetup}>Open Integration Setup</Button>
  return (
    <AutoUpdateSettings
      settings={settings}
      texts={SETTINGS_TEXTS}
      views={viewIds.map((id) => ({ id, label: getPeopleViewLabel(id) }))}
      save={async (newSettings) => {
        await saveSettings(newSettings)
        await dataLoad.reload()
      }}
      onSaved={() => toast('Update settings saved.')}
      closeButton="cancel"
      onClose={onClose}
    />
  )
}

const SETTINGS_TEXTS: SettingsTexts = {
  title: 'Snapshot settings',
  enabled: 'Automatic updates',
  schedule: 'Schedule',
  schedules: ['Morning & afternoon', 'Morning', 'Manual only'],
  retention: 'Saved change history',
  about:
    'Checks use your QV time zone: morning at 7 AM and afternoon at 3:30 PM. History expires after the selected period; your current snapshot remains until refreshed or disconnected. General briefings receive counts and timestamps; employee details are read in your private chat.',
}
